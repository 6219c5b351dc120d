import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { page } from "vitest/browser";
import { patchSyncStatus } from "@/shell/status/sync-status";
import { db } from "@/store/core/db";
import { NOTICE_VERSION } from "@/store/core/settings-row";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { keepBackups } from "@/testing/fake-backups";
import { installServer } from "@/testing/fake-server";
import { render } from "@/testing/render";
import { seedClassroom, seedStudents } from "@/testing/seed";
import { AccountSection } from "../account/sign-in/account-section";
import { writeAutoHold } from "./backup-guard";
import { backupCountChips, formatBackupSize } from "./backup-texts";
import { CloudBackupSection } from "./cloud-backup-section";

freshDatabase();

const press = (name: string) => page.getByRole("button", { name, exact: true }).click();
const text = (words: string) => page.getByText(words);
const FULL = {
  students: 40,
  attendance: 900,
  classrooms: 1,
  subjects: 8,
  homework: 7,
  exams: 6,
  dailyNotes: 5,
};

beforeEach(async () => {
  localStorage.clear();
  vi.spyOn(console, "info").mockReturnValue();
  fixClock("2026-11-09T08:00:00+03:30");
  await seedStudents(await seedClassroom(), 3);
  await repositories.appSettings.patch({ deviceToken: "token-1" });
});

test("the first backup is made with one press", async () => {
  keepBackups(installServer());
  render(<CloudBackupSection />);
  await expect.element(text("هنوز پشتیبانی روی سرور ذخیره نشده.")).toBeVisible();
  await press("بازیابی");
  await expect.element(text("هنوز پشتیبانی روی سرور نداری.")).toBeVisible();
  await press("پشتیبان‌گیری");
  await expect.element(page.getByRole("status")).toHaveTextContent(/^پشتیبان ذخیره شد \(.+ بایت\)$/);
  await expect.element(text("آخرین نسخه: ۱۸ آبان ساعت ۰۸:۰۰")).toBeVisible();
});

test("an emptied phone shows what it lacks before its backup becomes the latest", async () => {
  const { backups } = keepBackups(installServer());
  backups.push({ backupId: "full", sizeBytes: 9, pinned: false, entityCounts: FULL });
  render(<CloudBackupSection />);
  await press("پشتیبان‌گیری");
  const rows = page.getByRole("row");
  await expect.element(rows.nth(1)).toHaveTextContent("دانش‌آموز۳۴۰");
  await expect.element(rows.nth(2)).toHaveTextContent("حضور و غیاب۰۹۰۰");
  await expect.element(rows.nth(5)).not.toBeInTheDocument();
  await press("انصراف");
  expect(backups).toHaveLength(1);
  await press("پشتیبان‌گیری");
  await press("ادامه، همین را ذخیره کن");
  await expect.element(text("پشتیبان ذخیره شد")).toBeVisible();
  expect(backups).toHaveLength(2);
});

test("of several backups the teacher picks one, and reads what comes back", async () => {
  const { backups } = keepBackups(installServer());
  backups.push(
    {
      backupId: "new",
      sizeBytes: 1536,
      pinned: false,
      committedAt: "2026-11-08T05:00:00.000Z",
      entityCounts: { students: 3 },
    },
    {
      backupId: "full",
      sizeBytes: 1_572_864,
      pinned: true,
      committedAt: "2026-10-31T05:00:00.000Z",
      entityCounts: FULL,
    },
  );
  render(<CloudBackupSection />);
  await press("بازیابی");
  const choices = page.getByRole("listitem");
  await expect
    .element(choices.first())
    .toHaveTextContent("۱۷ آبان ساعت ۰۸:۳۰۲ کیلوبایت • ۳ دانش‌آموزتازه‌ترین");
  await expect.element(choices.nth(1)).toHaveTextContent(/۱٫۵ مگابایت .*نسخه‌ی کامل‌تر قبلی/);
  await choices.nth(1).getByRole("button").click();
  await expect.element(text("به‌جایش نسخه‌ی ۹ آبان ساعت ۰۸:۳۰ می‌نشیند")).toBeVisible();
  await expect.element(text("۹۰۰ حضور و غیاب")).toBeVisible();
  await press("بازیابی کن");
  // The file of this one was never there.
  await expect.element(page.getByRole("alert")).toHaveTextContent(/^پشتیبانی روی سرور پیدا نشد\.$/);
  expect(await db.students.count()).toBe(3);
});

test("beside synchronisation it stays folded, unless the automatic backup has stopped", async () => {
  keepBackups(installServer());
  await repositories.appSettings.patch({ phone: "09120000000", syncNoticeAckVersion: NOTICE_VERSION });
  const { rerender } = render(<CloudBackupSection key="folded" />);
  await press("نمایش پشتیبان ابری");
  await expect.element(text("هنوز پشتیبانی روی سرور ذخیره نشده.")).toBeVisible();

  const tables = [{ table: "students", local: 0, server: 40 }];
  writeAutoHold({ localWeight: 0, serverWeight: 40, tables });
  rerender(<CloudBackupSection key="held" />);
  await expect.element(text("پشتیبان‌گیری خودکار متوقف شد.")).toBeVisible();
  await press("پشتیبان‌گیری");
  await expect.element(page.getByRole("button", { name: "نمایش پشتیبان ابری" })).toBeVisible();
});

test("neither the account nor its backups promise anything once the account is deleted elsewhere", async () => {
  keepBackups(installServer());
  await repositories.appSettings.patch({ phone: "09120000000", syncNoticeAckVersion: NOTICE_VERSION });
  patchSyncStatus({ phase: "stopped", reason: "account_deleted" });
  onTestFinished(() => patchSyncStatus({ phase: "off", reason: null }));
  render(
    <>
      <AccountSection />
      <CloudBackupSection />
    </>,
  );
  const deletion = text("این حساب حذف شده است؛ همگام‌سازی ممکن نیست");
  await expect.element(deletion.nth(1)).toBeVisible();
  await expect.element(text("حسابت برمی‌گردد")).not.toBeInTheDocument();
  await expect.element(text("خودکار")).not.toBeInTheDocument();
});

test("a teacher who has withdrawn reads of no automatic backups", async () => {
  keepBackups(installServer());
  await repositories.appSettings.patch({ syncWithdrawn: true });
  render(<CloudBackupSection />);
  await expect.element(text("رمزشده روی سرور")).toBeVisible();
  await expect.element(text("خودکار")).not.toBeInTheDocument();
});

test("what a thrown error says in English stays out of the teacher's sight", async () => {
  const server = installServer();
  keepBackups(server);
  server.disconnect();
  render(<CloudBackupSection />);
  await press("پشتیبان‌گیری");
  await expect.element(page.getByRole("alert")).toHaveTextContent(/^اتصال اینترنت برقرار نشد\.$/);
});

test("a backup is described by its students first and by six things at most", () => {
  expect(backupCountChips({ ...FULL, skippedTopics: 4, examResults: 0 })).toEqual([
    "۴۰ دانش‌آموز",
    "۹۰۰ حضور و غیاب",
    "۷ تکلیف",
    "۶ آزمون",
    "۵ یادداشت روزانه",
    "۴ مبحث ردشده",
  ]);
  expect(backupCountChips()).toEqual([]);
  expect(formatBackupSize(1023)).toBe("۱۰۲۳ بایت");
});
