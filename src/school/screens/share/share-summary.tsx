import { categoryOn } from "../../link/shares";
import { type ShownScope, shownScopeOf } from "./shown-scope";
import { useShareState } from "./use-share-state";

const MORE = ["", " · یک بخش دیگر", " · دو بخش دیگر", " · سه بخش دیگر"];

/** What the principal may see of one classroom, in a line. */
export function ShareSummary({ linkId }: { linkId: string }) {
  const { shares } = useShareState();
  const shown = shownScopeOf(shares, linkId);
  return shown && <p className="text-muted-foreground text-sm">{summaryOf(shown)}</p>;
}

export function summaryOf(shown: ShownScope): string {
  const word = (isOn: boolean) => (isOn ? "روشن" : "خاموش");
  const more = (["behavior", "meetings", "notes"] as const).filter((key) => categoryOn(shown, key)).length;
  const waiting = shown.isPending ? " · در انتظار اتصال" : "";
  return `آمار: ${word(shown.aggregate)} · ریز: ${word(shown.detail)}${MORE[more]}${waiting}`;
}
