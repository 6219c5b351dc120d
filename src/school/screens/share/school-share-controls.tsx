import { useState } from "react";
import { Spinner } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { Notice } from "@/shell/controls/notice";
import { showRefusal } from "@/shell/controls/show-refusal";
import { NO_CATEGORIES, type ShareCategory, type ShareScope } from "../../link/school-offer-api";
import { SHARE_TEXT, schoolErrorText } from "../../link/school-texts";
import { categoryOn, chooseShare, getSharesState, refreshShares } from "../../link/shares";
import { ShareToggleRow } from "./share-toggle-row";
import { isEarlierInForce, requestFor, type ShownScope, shownScopeOf, withdrawsFrom } from "./shown-scope";
import { useShareState } from "./use-share-state";

/** Longer than a good network needs. On a stalled one her choice mustn't wait for the list. */
const LIST_MS = 3000;

/** What the principal may see of one classroom. */
export function SchoolShareControls({ linkId }: { linkId: string }) {
  const { shares, error } = useShareState();
  const [isBusy, setBusy] = useState(false);
  const [result, setResult] = useState<{ isError: boolean; text: string }>();
  const shown = shownScopeOf(shares, linkId);

  async function choose(seen: ShownScope, change: ScopeChange) {
    setBusy(true);
    setResult(undefined);
    // All switches are sent together: the others as they stand now, or what she has withdrawn elsewhere is given again.
    await Promise.race([refreshShares(), new Promise((resolve) => setTimeout(resolve, LIST_MS))]);
    const before = shownScopeOf(getSharesState(), linkId) ?? seen;
    const request = requestFor(change(before));
    const outcome = await chooseShare(linkId, request);
    setBusy(false);
    if (outcome.kind === "error") setResult({ isError: true, text: schoolErrorText(outcome.error) });
    else if (outcome.kind === "saved") {
      const text = withdrawsFrom(before, request) ? SHARE_TEXT.revoked : SHARE_TEXT.saved;
      setResult({ isError: false, text });
    }
  }

  const waiting = isEarlierInForce(shares, linkId) ? SHARE_TEXT.pendingInForce : SHARE_TEXT.pending;
  return (
    <section className="grid gap-4">
      <h3 className="font-bold text-lg">{SHARE_TEXT.title}</h3>
      {shown ? (
        <Switches shown={shown} busy={isBusy} onChange={(change) => void choose(shown, change)} />
      ) : error ? (
        <Notice tone="destructive" role="alert">
          {schoolErrorText(error)}
        </Notice>
      ) : (
        <Spinner className="size-6 justify-self-center" />
      )}
      <div className="grid gap-2 rounded-md bg-muted p-3.5 text-sm">
        <b className="font-semibold">{SHARE_TEXT.never}</b>
        <p>{SHARE_TEXT.who}</p>
        <p>{SHARE_TEXT.online}</p>
      </div>
      <div role="status" className="font-medium text-sm empty:hidden">
        {isBusy ? (
          <span className="flex items-center gap-2 text-muted-foreground">
            <Spinner />
            در حال ثبت
          </span>
        ) : result ? (
          <span
            ref={result.isError ? showRefusal : undefined}
            className={result.isError ? "text-destructive-foreground" : "text-success-foreground"}
          >
            {result.text}
          </span>
        ) : (
          shown?.isPending && <span className="text-warning-foreground">{waiting}</span>
        )}
      </div>
    </section>
  );
}

type ScopeChange = (scope: ShareScope) => ShareScope;

interface SwitchesProps {
  shown: ShownScope;
  busy: boolean;
  onChange: (change: ScopeChange) => void;
}

function Switches({ shown, busy, onChange }: SwitchesProps) {
  const { aggregate, detail, categories } = shown;

  const category = (key: ShareCategory, label: string, body: string) => (
    <ShareToggleRow
      nested
      label={label}
      body={body}
      checked={categoryOn(shown, key)}
      busy={busy || !detail}
      onChange={(on) =>
        onChange((scope) => ({
          ...scope,
          categories: { ...NO_CATEGORIES, ...scope.categories, [key]: on },
        }))
      }
    />
  );

  return (
    <>
      <ShareToggleRow
        label={SHARE_TEXT.aggregateLabel}
        body={SHARE_TEXT.aggregate}
        checked={aggregate}
        busy={busy}
        onChange={(on) => onChange((scope) => ({ ...scope, aggregate: on }))}
      />
      <ShareToggleRow
        label={SHARE_TEXT.detailLabel}
        body={SHARE_TEXT.detail}
        checked={detail}
        busy={busy}
        onChange={(on) => onChange((scope) => ({ ...scope, detail: on }))}
      />
      {categories && (
        <div className={cn("grid gap-3", !detail && "text-muted-foreground")}>
          <div>
            <h4 className="font-semibold">{SHARE_TEXT.categoriesTitle}</h4>
            {!detail && <p className="text-sm">{SHARE_TEXT.categoriesHint}</p>}
          </div>
          {category("behavior", SHARE_TEXT.behaviorLabel, SHARE_TEXT.behavior)}
          {categoryOn(shown, "behavior") && (
            <div className="ps-4">
              {category("behaviorReason", SHARE_TEXT.reasonLabel, SHARE_TEXT.reason)}
            </div>
          )}
          {category("meetings", SHARE_TEXT.meetingsLabel, SHARE_TEXT.meetings)}
          {category("notes", SHARE_TEXT.notesLabel, SHARE_TEXT.notes)}
        </div>
      )}
    </>
  );
}
