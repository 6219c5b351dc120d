import { expect, test, vi } from "vitest";
import { type BannerSlot, type BlockingSlot, SlotArbiter, type SlotRequest } from "./slot-arbiter";

type Report = [BlockingSlot, SlotRequest] | [BannerSlot, boolean];

function arbiterAfter(reports: readonly Report[]) {
  const arbiter = new SlotArbiter();
  for (const report of reports) tell(arbiter, report);
  return arbiter;
}

function tell(arbiter: SlotArbiter, [name, value]: Report) {
  if (typeof value === "boolean") arbiter.reportBanner(name as BannerSlot, value);
  else arbiter.reportBlocking(name as BlockingSlot, value);
}

const inApp: Report = ["accountChoice", "idle"];

test.each<[string, Report[], BlockingSlot | undefined, BannerSlot | undefined]>([
  [
    "optional dialogs wait for the shell, banners don't",
    [
      ["genderConfirm", "wanted"],
      ["phone", true],
    ],
    undefined,
    "phone",
  ],
  [
    "a mandatory dialog doesn't wait",
    [
      ["obsolete", "wanted"],
      ["phone", true],
    ],
    "obsolete",
    undefined,
  ],
  [
    "one that is open stays, also when a higher one follows",
    [inApp, ["fontScaleOffer", "wanted"], ["genderConfirm", "pending"], ["genderConfirm", "wanted"]],
    "fontScaleOffer",
    undefined,
  ],
  [
    "one optional dialog for each page load",
    [inApp, ["genderConfirm", "wanted"], ["fontScaleOffer", "wanted"], ["genderConfirm", "idle"]],
    undefined,
    undefined,
  ],
  [
    "an undecided dialog holds back what follows it",
    [inApp, ["genderConfirm", "pending"], ["fontScaleOffer", "wanted"], ["phone", true]],
    undefined,
    undefined,
  ],
  [
    "but not what precedes it",
    [inApp, ["fontScaleOffer", "pending"], ["genderConfirm", "wanted"]],
    "genderConfirm",
    undefined,
  ],
  [
    "an undecided version check holds back nothing",
    [inApp, ["obsolete", "pending"], ["phone", true], ["genderConfirm", "wanted"]],
    "genderConfirm",
    undefined,
  ],
  [
    "a dialog that came too late holds back nothing",
    [inApp, ["firstContent", "wanted"], ["firstContent", "idle"], ["postUpdate", "pending"], ["phone", true]],
    undefined,
    "phone",
  ],
  [
    "an optional dialog makes way for a mandatory one",
    [inApp, ["genderConfirm", "wanted"], ["accountChoice", "wanted"]],
    "accountChoice",
    undefined,
  ],
  [
    "and comes back after it",
    [inApp, ["genderConfirm", "wanted"], ["accountChoice", "wanted"], ["accountChoice", "idle"]],
    "genderConfirm",
    undefined,
  ],
  [
    "the first offer of content replaces the banner about it",
    [inApp, ["firstContent", "wanted"], ["firstContent", "idle"], ["contentUpdate", true], ["phone", true]],
    undefined,
    "phone",
  ],
  [
    "otherwise the first banner in order shows",
    [
      ["phone", true],
      ["contentUpdate", true],
    ],
    undefined,
    "contentUpdate",
  ],
])("%s", (_, reports, active, banner) => {
  const state = arbiterAfter(reports).getState();
  expect([state.active, state.banner]).toEqual([active, banner]);
});

test("only a report that changes something wakes the screens, once", () => {
  const arbiter = arbiterAfter([inApp]);
  const hear = vi.fn();
  arbiter.subscribe(hear);
  const before = arbiter.getState();
  tell(arbiter, inApp);
  tell(arbiter, ["phone", false]);
  expect(arbiter.getState()).toBe(before);
  expect(hear).not.toHaveBeenCalled();
  tell(arbiter, ["genderConfirm", "wanted"]);
  expect(hear).toHaveBeenCalledOnce();
});
