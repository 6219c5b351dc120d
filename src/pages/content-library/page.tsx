import { ContentLibraryPage } from "@/content/packages/content-library-page";

export default function Page() {
  return <ContentLibraryPage />;
}
