import { beforeEach, expect, onTestFinished, test } from "vitest";
import { page } from "vitest/browser";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { setPageVisible } from "@/testing/fake-browser";
import { installServer } from "@/testing/fake-server";
import { render } from "@/testing/render";
import type { ShareScope } from "../../link/school-offer-api";
import { SHARE_TEXT } from "../../link/school-texts";
import { SchoolShareControls } from "./school-share-controls";
import { ShareSummary } from "./share-summary";

const NONE = { behavior: false, behaviorReason: false, meetings: false, notes: false };
const ALL = { behavior: true, behaviorReason: true, meetings: true, notes: true };

freshDatabase();
let server: ReturnType<typeof installServer>;
let stored: ShareScope;

beforeEach(async () => {
  localStorage.clear();
  server = installServer();
  await repositories.appSettings.ensureSettings();
  await repositories.appSettings.patch({ deviceToken: "token-1" });
  stored = { aggregate: false, detail: false, categories: NONE };
  server.answer("GET /organization/shares", () => ({ shares: [{ linkId: "link", ...stored }] }));
  server.answer("POST /organization/shares/link", ({ body }) => {
    stored = body;
    return { share: { linkId: "link", ...body } };
  });
});

function openControls() {
  render(
    <>
      <SchoolShareControls linkId="link" />
      <ShareSummary linkId="link" />
    </>,
  );
}
const toggle = (name: string) => page.getByRole("switch", { name, exact: true });
const status = page.getByRole("status");

// First of all: once loaded, what the server has said stays for the whole page.
test("as long as nobody knows what the principal sees, no switch says that it is off", async () => {
  server.refuse("GET /organization/shares", 429, { code: "rate_limited" });
  openControls();
  await expect.element(page.getByText("درخواست‌ها زیاد شد؛ کمی بعد دوباره بزن")).toBeVisible();
  await expect.element(page.getByRole("switch")).not.toBeInTheDocument();
  await expect.element(page.getByText(/^آمار:/)).not.toBeInTheDocument();
});

test("nothing is on until she allows it, and each withdrawal is said to be one", async () => {
  openControls();
  await expect.element(toggle("رفتار")).toBeDisabled();
  await expect.element(page.getByText(SHARE_TEXT.categoriesHint)).toBeVisible();
  await toggle("ریز دانش‌آموزان").click();
  await expect.element(status).toHaveTextContent(SHARE_TEXT.saved);
  await toggle("رفتار").click();
  await toggle("علت رفتار").click();
  await expect.element(page.getByText("آمار: خاموش · ریز: روشن · یک بخش دیگر")).toBeVisible();
  await toggle("رفتار").click();
  await expect.element(status).toHaveTextContent(SHARE_TEXT.revoked);
  await expect.element(toggle("علت رفتار")).not.toBeInTheDocument();
  expect(stored).toMatchObject({ detail: true, categories: NONE });
});

test("what she has withdrawn on another device isn't given again with her next choice here", async () => {
  stored = { aggregate: true, detail: true, categories: ALL };
  openControls();
  await expect.poll(() => server.bodiesOf("GET /organization/shares")).toHaveLength(1);
  await expect.element(toggle(SHARE_TEXT.notesLabel)).toBeChecked();
  stored = { aggregate: true, detail: true, categories: { ...ALL, notes: false } };
  setPageVisible(true);
  await expect.element(toggle(SHARE_TEXT.notesLabel)).not.toBeChecked();
  // She may also tap before the answer is there.
  stored = { aggregate: false, detail: true, categories: { ...ALL, notes: false } };
  await toggle(SHARE_TEXT.meetingsLabel).click();
  await expect.element(status).toHaveTextContent(SHARE_TEXT.revoked);
  expect(stored).toMatchObject({ aggregate: false, categories: { ...ALL, meetings: false, notes: false } });
});

test("without a network the choice waits, and an earlier permission is said to hold until then", async () => {
  stored = { aggregate: true, detail: true, categories: ALL };
  openControls();
  await expect.element(page.getByText("آمار: روشن · ریز: روشن · سه بخش دیگر")).toBeVisible();
  server.disconnect();
  await toggle("ریز دانش‌آموزان").click();
  await expect.element(status).toHaveTextContent(SHARE_TEXT.pendingInForce);
  await expect.element(page.getByText("آمار: روشن · ریز: خاموش · در انتظار اتصال")).toBeVisible();
  expect(stored.detail).toBe(true);
});

test("nor does a choice without a network give again what she has withdrawn in another window", async () => {
  stored = { aggregate: true, detail: true, categories: ALL };
  openControls();
  await expect.element(toggle(SHARE_TEXT.notesLabel)).toBeChecked();
  server.disconnect();
  const waiting = (categories: object) => ({ link: { aggregate: true, detail: true, categories } });
  const withdrawn = { ...ALL, notes: false };
  localStorage.setItem("dorvik-m5-share-pending", JSON.stringify(waiting(withdrawn)));
  await toggle(SHARE_TEXT.meetingsLabel).click();
  await expect
    .poll(() => JSON.parse(localStorage.getItem("dorvik-m5-share-pending") ?? ""))
    .toMatchObject(waiting({ ...withdrawn, meetings: false }));
});

test("a withdrawal goes out also where the list of what the principal sees doesn't come", async () => {
  stored = { aggregate: true, detail: true, categories: ALL };
  openControls();
  await expect.element(toggle(SHARE_TEXT.notesLabel)).toBeChecked();
  let end = () => {};
  server.answer("GET /organization/shares", () => new Promise((_, reject) => (end = reject)));
  onTestFinished(() => end());
  await toggle(SHARE_TEXT.notesLabel).click();
  await expect.poll(() => stored.categories).toEqual({ ...ALL, notes: false });
});

test("why a choice was refused comes into sight", async () => {
  stored = { aggregate: true, detail: true, categories: ALL };
  render(
    <div className="page">
      <SchoolShareControls linkId="link" />
      <div className="h-[200vh]" />
    </div>,
  );
  server.refuse("POST /organization/shares/link", 429, { code: "rate_limited" });
  await expect.element(toggle(SHARE_TEXT.aggregateLabel)).toBeChecked();
  await toggle(SHARE_TEXT.aggregateLabel).click();
  await expect.element(page.getByText("درخواست‌ها زیاد شد؛ کمی بعد دوباره بزن")).toBeInViewport();
});
