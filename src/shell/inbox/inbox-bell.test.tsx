import { beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { installServer } from "@/testing/fake-server";
import { render } from "@/testing/render";
import { until } from "@/testing/until";
import type { InboxMessage } from "./inbox-answer";
import { InboxBell } from "./inbox-bell";
import { registerSchoolInbox, type SchoolInboxState } from "./school-inbox";

freshDatabase();
beforeEach(() => localStorage.clear());

const message = (id: string, fields: Partial<InboxMessage> = {}): InboxMessage => ({
  id,
  title: `عنوان ${id}`,
  body: `متن ${id}`,
  severity: "info",
  isSupportReply: false,
  readAt: null,
  ...fields,
});
const store = (messages: InboxMessage[]) =>
  localStorage.setItem("app_inbox_cache_v1", JSON.stringify(messages));
const readStored = () => JSON.parse(localStorage.getItem("app_inbox_cache_v1") ?? "[]");

async function registerDevice() {
  const { id } = await repositories.appSettings.ensureSettings();
  await repositories.appSettings.update({ id, deviceToken: "token-1" });
}

const OfferCards = () => <p>کلاس تازه</p>;
const bell = (name: string) => page.getByRole("button", { name, exact: true });

test("the server's list replaces the known one, and reading is told to both", async () => {
  fixClock("2026-11-09T08:00:00+03:30");
  await registerDevice();
  store([message("old")]);
  const server = installServer();
  const earlier = "2026-11-01T00:00:00.000Z";
  const list = [message("a"), message("b", { readAt: earlier }), message("c", { isSupportReply: true })];
  server.answer("GET /messages", () => ({ messages: list }));
  render(<InboxBell />);
  await bell("پیام‌ها — ۲ خوانده‌نشده").click();
  await page.getByRole("button", { name: "عنوان a" }).click();
  await expect.element(page.getByRole("button", { name: "عنوان a", expanded: true })).toBeVisible();
  await expect.element(page.getByText("پاسخ پشتیبانی به بازخوردت")).toBeVisible();
  await page.getByRole("button", { name: "همه را خوانده‌شده کن" }).click();
  await expect.element(page.getByRole("button", { name: "همه را خوانده‌شده کن" })).not.toBeInTheDocument();

  const now = "2026-11-09T04:30:00.000Z";
  expect(readStored().map(({ readAt }: InboxMessage) => readAt)).toEqual([now, earlier, now]);
  await until(() => expect(server.bodiesOf("POST /messages/read")).toEqual([{ id: "a" }, {}]));
});

test("without a network the last known messages are there", async () => {
  await registerDevice();
  installServer().disconnect();
  store(Array.from({ length: 12 }, (_, index) => message(String(index))));
  render(<InboxBell />);
  await expect.element(bell("پیام‌ها — ۱۲ خوانده‌نشده")).toHaveTextContent("۹+");
  await bell("پیام‌ها — ۱۲ خوانده‌نشده").click();
  await expect.element(page.getByText("عنوان 11")).toBeInTheDocument();
});

test.each([
  ["sent by the server", false],
  ["stored by an older build", true],
])("a broken message %s hides no other", async (_, isStored) => {
  await registerDevice();
  const list = [null, { id: "x" }, { id: "y", title: 4, body: "" }, message("a")];
  const server = installServer();
  if (isStored) {
    localStorage.setItem("app_inbox_cache_v1", JSON.stringify(list));
    server.disconnect();
  } else server.answer("GET /messages", () => ({ messages: list }));
  render(<InboxBell />);
  await expect.element(bell("پیام‌ها — ۱ خوانده‌نشده")).toBeVisible();
});

test("offers and notices of the school count from the moment that they can be had", async () => {
  installServer();
  store([message("a"), message("b"), message("c")]);
  render(<InboxBell />);
  await expect.element(bell("پیام‌ها — ۳ خوانده‌نشده")).toBeVisible();

  const notice = (id: string, read: boolean) => ({ id, title: `اعلان ${id}`, body: "", read });
  let state: SchoolInboxState = {
    offers: [{ offerId: "o" }],
    notices: [notice("1", false), notice("2", false), ...["3", "4", "5", "6"].map((id) => notice(id, true))],
  };
  const listeners = new Set<() => void>();
  const refresh = vi.fn();
  registerSchoolInbox({
    getState: () => state,
    subscribe(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    refresh,
    markAllRead() {
      state = { ...state, notices: state.notices.map((row) => ({ ...row, read: true })) };
      for (const listener of listeners) listener();
    },
    OfferCards,
  });
  await bell("پیام‌ها — ۶ خوانده‌نشده").click();
  expect(refresh).toHaveBeenCalledOnce();
  await expect.element(page.getByText("کلاس تازه")).toBeVisible();
  await expect.element(page.getByText("اعلان 5")).toBeInTheDocument();
  await expect.element(page.getByText("اعلان 6")).not.toBeInTheDocument();

  await page.getByRole("button", { name: "پیام به پشتیبانی" }).click();
  await expect.element(page.getByPlaceholder("پیامت برای پشتیبانی دورویک معلم…")).toBeVisible();
  await page.getByRole("button", { name: "بستن" }).click();
  await bell("پیام‌ها — ۶ خوانده‌نشده").click();
  await page.getByRole("button", { name: "بستن" }).click();
  await expect.element(bell("پیام‌ها — ۴ خوانده‌نشده")).toBeVisible();
});
