import { ContentBrowsePage } from "@/content/content-bank/content-browse-page";

export default function Page() {
  return <ContentBrowsePage />;
}
