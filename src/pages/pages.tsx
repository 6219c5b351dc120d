import { isInApp } from "@/shell/addresses";
import { InAppLayout } from "@/shell/layout/in-app-layout";
import { CatchErrors } from "@/shell/start/catch-errors";
import { AppErrorPage } from "./app-error-page";
import { NotFoundPage } from "./not-found-page";
import { PageLoader } from "./page-loader";

/** The page of the current address. The in-app frame stays while one page inside it follows another. */
export function Pages() {
  return (
    <PageLoader>
      {({ path, address, Page, retry }) => {
        if (!address) return <NotFoundPage path={path} />;
        const page = Page ? <Page /> : retry && <AppErrorPage onRetry={retry} />;
        return (
          <CatchErrors place={path} fallback={(_, drawAgain) => <AppErrorPage onRetry={drawAgain} />}>
            {isInApp(address) ? <InAppLayout>{page}</InAppLayout> : page}
          </CatchErrors>
        );
      }}
    </PageLoader>
  );
}
