import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { registerPendingWork } from "@/shell/classroom/pending-work";
import { Button } from "@/shell/controls/button";
import type { AppRelease } from "@/shell/server/device-answers";
import { versionService } from "@/shell/server/version-service";
import { slotArbiter } from "@/shell/slots/slot-arbiter";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { installPhone } from "@/testing/fake-phone";
import { offerWebUpdate } from "@/testing/fake-workers";
import { render } from "@/testing/render";
import { until } from "@/testing/until";
import { AppUpdatePrompt } from "./app-update-prompt";

freshDatabase();
beforeEach(() => {
  localStorage.clear();
  vi.restoreAllMocks();
});

const INSTALLED = 40;
const TAKE_OVER = { type: "SKIP_WAITING" };

function answer(release: Partial<AppRelease>) {
  const known: AppRelease = {
    latest: INSTALLED,
    minSupported: null,
    versionName: "1.8.0",
    releaseNotes: null,
    downloadUrl: null,
    ...release,
  };
  vi.spyOn(versionService, "check").mockResolvedValue({
    installed: INSTALLED,
    release: known,
    hasUpdate: (known.latest ?? 0) > INSTALLED,
    isObsolete: (known.minSupported ?? 0) > INSTALLED,
  });
}

const banner = page.getByRole("dialog", { name: "نسخه‌ی تازه‌ی دورویک معلم" });
const obsolete = page.getByRole("dialog", { name: "این نسخه دیگر کار نمی‌کند" });
const button = (name: string) => page.getByRole("button", { name, exact: true });

test("the newer build of a browser waits for unsaved input and names it", async () => {
  answer({});
  const worker = offerWebUpdate();
  const withdraw = registerPendingWork("homework", "تکلیف ثبت‌نشده");
  render(<AppUpdatePrompt />);
  await button("تازه کن").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("تکلیف ثبت‌نشده");
  expect(worker.postMessage).not.toHaveBeenCalledWith(TAKE_OVER);

  await button("باشد، بعد از آن").click();
  await expect.element(banner).not.toBeInTheDocument();
  withdraw();
  await expect.element(banner).toBeVisible();
  expect(worker.postMessage).not.toHaveBeenCalledWith(TAKE_OVER);
  await button("تازه کن").click();
  await until(() => expect(worker.postMessage).toHaveBeenCalledWith(TAKE_OVER));
});

test("the offer leaves a page's save button free, wherever that stands", async () => {
  answer({});
  offerWebUpdate();
  const saved = vi.fn();
  const view = (blocks: number) => (
    <>
      <div style={{ height: blocks * 100 }} />
      <div className="save-bar">
        <Button size="lg" className="w-full" onClick={saved}>
          ثبت
        </Button>
      </div>
      <AppUpdatePrompt />
    </>
  );
  const { rerender } = render(view(30));
  await expect.element(banner).toBeVisible();
  await button("ثبت").click();
  rerender(view(3));
  await button("ثبت").click();
  expect(saved).toHaveBeenCalledTimes(2);
});

test("a newer build that is put aside, or that another tab lets take over, is offered no more", async () => {
  answer({});
  offerWebUpdate();
  render(<AppUpdatePrompt />);
  await button("بعداً").click();
  await expect.element(banner).not.toBeInTheDocument();

  const worker = offerWebUpdate();
  await expect.element(banner).toBeVisible();
  worker.become("activating");
  await expect.element(banner).not.toBeInTheDocument();
});

test("a version that no longer works stops everything but input that isn't saved yet", async () => {
  answer({ latest: 41, minSupported: 41, releaseNotes: "یک متن" });
  offerWebUpdate();
  const withdraw = registerPendingWork("homework", "تکلیف ثبت‌نشده");
  render(<AppUpdatePrompt />);
  await until(() => expect(slotArbiter.getState().active).toBe("obsolete"));
  await expect.element(obsolete).not.toBeInTheDocument();
  withdraw();
  await expect.element(obsolete).toHaveTextContent(/نسخه‌ی 1\.8\.0.*یک متن/);
  await userEvent.keyboard("{Escape}");
  await expect.element(button("تازه‌سازی صفحه")).toBeVisible();
  await expect.element(banner).not.toBeInTheDocument();
});

test("a phone is offered the newer version until the teacher puts it aside", async () => {
  await repositories.teacher.create({ fullName: "مریم نادری" });
  const phone = installPhone();
  answer({
    latest: 41,
    releaseNotes: "مهر آمد\n- یک\n- دو\n- سه",
    downloadUrl: "https://dl.example/app.apk",
  });
  const { rerender } = render(<AppUpdatePrompt />);
  await expect.element(banner).toHaveTextContent(/مهر آمد.*v۱\.۸\.۰.*مریم نادری عزیز، نسخه‌ی تازه آماده‌ست/);
  await expect.element(page.getByText("سه", { exact: true })).not.toBeInTheDocument();
  await button("مشاهده‌ی همه‌ی ۳ تغییر").click();
  await expect.element(page.getByText("سه", { exact: true })).toBeVisible();

  phone.plugins.DorvikStore.openInBrowser.mockRejectedValueOnce(new Error("no browser"));
  phone.plugins.Browser.open.mockRejectedValueOnce(new Error("no browser"));
  vi.spyOn(window, "open").mockReturnValue(null);
  await button("دانلود نسخه‌ی تازه").click();
  await until(() => expect(window.open).toHaveBeenCalled());
  await button("دانلود نسخه‌ی تازه").click();
  await until(() => expect(phone.plugins.DorvikStore.openInBrowser).toHaveBeenCalledTimes(2));

  await button("بعداً").click();
  await expect.element(banner).not.toBeInTheDocument();
  rerender(null);
  rerender(<AppUpdatePrompt />);
  await until(() => expect(slotArbiter.getState().blocking.postUpdate).toBe("idle"));
  await expect.element(banner).not.toBeInTheDocument();
});

test("what an update has changed keeps its turn on a phone that skipped a version", async () => {
  slotArbiter.reportBlocking("accountChoice", "idle");
  installPhone();
  localStorage.setItem("app_update_known_code", "38");
  answer({ latest: 41 });
  render(<AppUpdatePrompt />);
  slotArbiter.reportBlocking("genderConfirm", "wanted");
  onTestFinished(() => slotArbiter.reportBlocking("genderConfirm", "idle"));
  await expect.element(page.getByRole("dialog", { name: "دورویک معلم تازه شد" })).toBeVisible();
});

test("the first start after an update tells what has changed, a first installation doesn't", async () => {
  slotArbiter.reportBlocking("accountChoice", "idle");
  answer({ releaseNotes: "- ✨ کارنامه" });
  const news = page.getByRole("dialog", { name: "دورویک معلم تازه شد" });
  const { rerender } = render(<AppUpdatePrompt />);
  await until(() => expect(localStorage.getItem("app_update_known_code")).toBe("40"));
  await until(() => expect(slotArbiter.getState().blocking.postUpdate).toBe("idle"));

  localStorage.setItem("app_update_known_code", "39");
  rerender(null);
  rerender(<AppUpdatePrompt />);
  await expect.element(news).toHaveTextContent(/نسخه‌ی ۱\.۸\.۰.*کارنامه/);
  await button("متوجه شدم").click();
  await expect.element(news).not.toBeInTheDocument();
});
