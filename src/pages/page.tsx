import { RootRedirectPage } from "@/shell/start/root-redirect-page";

export default function Page() {
  return <RootRedirectPage />;
}
