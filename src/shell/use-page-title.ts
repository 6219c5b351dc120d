import { useEffect } from "react";

const APP_NAME = "دورویک معلم";

/** Names the page in the browser's tab and in its history. */
export function usePageTitle(title: string | undefined): void {
  useEffect(() => {
    document.title = title ? `${title} | ${APP_NAME}` : APP_NAME;
    return () => {
      document.title = APP_NAME;
    };
  }, [title]);
}
