import { pageIsIdle } from "@/platform/idle";
import { useLaterView } from "@/shell/use-later-view";

const loadCards = async () => {
  await pageIsIdle();
  return (await import("./school-news-cards")).SchoolNewsCards;
};

/** What schools want of the teacher, as blocks of the grid around it. It stands on the first screen, so the rest comes later. */
export function SchoolOfferCards() {
  const SchoolNewsCards = useLaterView(loadCards, true);
  return SchoolNewsCards && <SchoolNewsCards />;
}
