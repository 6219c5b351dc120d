import { useEffect, useState } from "react";
import { pageIsIdle } from "@/platform/idle";
import { onOnlineChange } from "@/platform/network";
import { useBannerSlot, useBlockingSlot } from "@/shell/slots/use-slots";
import { useLaterView } from "@/shell/use-later-view";
import { db } from "@/store/core/db";
import { acknowledgeNotice } from "@/store/core/settings-row";
import { onReadOnlyBlocked } from "@/store/core/write-guards";
import { sendPendingNotice, startAppSyncEngine } from "../engine/app-sync";
import { useAccountPrompts } from "./account-prompts-state";
import { PhoneBanner } from "./phone-banner";
import { type SyncAccountState, useSyncAccountState } from "./use-sync-account-state";

const loadPrompts = () => import("./account-prompts").then((module) => module.AccountPrompts);
const loadChoice = () => import("./account-choice-sheet").then((module) => module.AccountChoiceSheet);
const ignore = () => undefined;

/** All that the account wants to tell or ask the teacher, on whichever page she is. */
export function SyncAccountLayer() {
  const { data: account, isLoading } = useSyncAccountState();
  const { withdrawn, phoneBanner } = account;
  useDuties(account, isLoading);

  const hasNotice = useAccountPrompts(({ notice }) => notice === "shown");
  const asksForPhone = useBannerSlot("phone", phoneBanner, { hasOwnPlace: true });
  const [isBindingPhone, setBindingPhone] = useState(false);
  const [isRefused, setRefused] = useState(false);
  useEffect(() => onReadOnlyBlocked(() => setRefused(true)), []);
  const Prompts = useLaterView(loadPrompts, hasNotice || withdrawn || isBindingPhone || isRefused);

  // Her answer removes the question, and its outcome is still to be read.
  const [isAnswering, setAnswering] = useState(false);
  const postponed = useAccountPrompts(({ postponedChoice }) => postponedChoice);
  const choice = !withdrawn && account.phone ? account.accountChoice : null;
  const isAsked = isAnswering || (choice !== null && choice.at !== postponed);
  const isChoosing = useBlockingSlot("accountChoice", isLoading ? "pending" : isAsked ? "wanted" : "idle");
  const ChoiceSheet = useLaterView(loadChoice, isChoosing);

  return (
    <>
      {asksForPhone && <PhoneBanner onOpen={() => setBindingPhone(true)} />}
      {Prompts && (
        <Prompts
          account={account}
          hasNotice={hasNotice}
          isBindingPhone={isBindingPhone}
          onPhoneClose={() => setBindingPhone(false)}
          isRefused={isRefused}
          onRefusalRead={() => setRefused(false)}
        />
      )}
      {ChoiceSheet && (
        <ChoiceSheet open={isChoosing} choice={choice} phone={account.phone} onAnswering={setAnswering} />
      )}
    </>
  );
}

/** What has to happen without a question. Whatever fails is tried again on the next page. */
function useDuties(
  { phoneBound, legacyNotice, noticePending, withdrawn }: SyncAccountState,
  isLoading: boolean,
) {
  useEffect(() => {
    if (!legacyNotice) return;
    useAccountPrompts.setState(({ notice }) => ({ notice: notice === "closed" ? notice : "shown" }));
    acknowledgeNotice(db).catch(ignore);
  }, [legacyNotice]);

  // On every page: whoever has signed in during the first run comes here without another start.
  const isReady = phoneBound && !legacyNotice && !withdrawn;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the engine looks itself whether it may run
  useEffect(() => {
    if (!isLoading) pageIsIdle().then(startAppSyncEngine).catch(ignore);
  }, [isLoading, isReady]);

  const hasNews = isReady && noticePending;
  useEffect(() => {
    if (!hasNews) return;
    const send = () => void pageIsIdle().then(sendPendingNotice).catch(ignore);
    send();
    return onOnlineChange((isOnline) => isOnline && send());
  }, [hasNews]);
}
