import { beforeEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { setOnline } from "@/testing/fake-browser";
import { installServer } from "@/testing/fake-server";
import { render } from "@/testing/render";
import { SCHOOL_LINK } from "@/testing/school-link";
import { seedClassroom, seedStudents } from "@/testing/seed";
import { schoolOffersStore } from "../../link/school-offers";
import { closeOffer } from "../opened-offer";
import { SchoolNewsCards } from "../school-news-cards";
import { OpenedOfferSheet } from "./opened-offer-sheet";

freshDatabase();

const OFFER = {
  offerId: "offer",
  organizationId: "school",
  organizationName: "دبستان بهار",
  status: "pending",
  kind: "homeroom",
  classroom: { orgClassroomId: "org-class", name: "پنجم یاس", grade: 5, yearStart: 1405 },
};
const STUDENTS = [
  { id: "s1", firstName: "مریم", lastName: "نادری" },
  { id: "s2", firstName: "زهرا", lastName: "کریمی" },
  { id: "s3", firstName: "سارا", lastName: "موسوی" },
];

let server: ReturnType<typeof installServer>;
beforeEach(async () => {
  localStorage.clear();
  closeOffer();
  server = installServer();
  await repositories.appSettings.ensureSettings();
  await repositories.appSettings.patch({ deviceToken: "token-1" });
  server.answer("GET /organization/offers", () => ({ offers: [OFFER] }));
  server.answer("GET /organization/offers/offer", () => ({ ...OFFER, students: STUDENTS }));
  server.answer("GET /organization/links", () => ({ links: [] }));
  server.answer("GET /organization/shares", () => ({ shares: [] }));
  server.answer("POST /organization/offers/offer/accept", () => {
    server.answer("GET /organization/offers", () => ({ offers: [] }));
    return {
      ...OFFER,
      status: "accepted",
      students: STUDENTS,
      linkId: "link",
      classroomRecordId: "org-class",
    };
  });
});

const button = (name: string | RegExp) => page.getByRole("button", { name });

async function openOffer() {
  render(
    <>
      <SchoolNewsCards />
      <OpenedOfferSheet />
    </>,
  );
  await schoolOffersStore.refresh(true);
  await button(/کلاس «پنجم یاس» را به تو داده/).click();
}

test("an offer becomes a new classroom, and its sheet stays when the card has gone", async () => {
  await openOffer();
  await expect.element(page.getByText("۳ دانش‌آموز")).toBeVisible();
  await expect.element(page.getByRole("radio", { name: /همین کلاس خودم است/ })).not.toBeInTheDocument();
  await button("بپذیر و کلاس را بساز").click();
  await expect.element(page.getByText("کلاس از طرف «دبستان بهار» آماده است")).toBeVisible();
  await expect.element(page.getByText(/^۳ دانش‌آموز از فهرست مدرسه افزوده شد\./)).toBeVisible();
  await expect.element(button(/را به تو داده/)).not.toBeInTheDocument();
  expect(await repositories.student.getByClassroomId("org-class")).toHaveLength(3);
});

test("with new pupils in the same grade, last year's class of the school can be archived", async () => {
  const lastYear = { yearStart: 1404, grade: 5, schoolLink: SCHOOL_LINK };
  const { id } = await seedClassroom({ ...lastYear, name: "پنجم نرگس" });
  await seedClassroom({ ...lastYear, name: "کلاس خودم", schoolLink: undefined });
  await openOffer();
  await expect
    .element(page.getByRole("checkbox", { name: /کلاس پارسالت «پنجم نرگس» بایگانی شود/ }))
    .toBeChecked();
  await button("بپذیر و کلاس را بساز").click();
  await expect.element(page.getByText("کلاس از طرف «دبستان بهار» آماده است")).toBeVisible();
  expect(await repositories.classroom.getById(id)).toHaveProperty("archivedAt");
});

test("the button waits for the server's answer about last year's class, but not for ever", async () => {
  let refuse = () => {};
  const refusal = new Promise<void>((resolve) => {
    refuse = resolve;
  });
  server.answer("GET /organization/offers/offer", async () => {
    await refusal;
    return Response.json({ error: { code: "unknown" } }, { status: 500 });
  });
  await openOffer();
  await expect.element(button("بپذیر و کلاس را بساز")).toHaveAttribute("aria-busy", "true");
  refuse();
  await expect.element(button("بپذیر و کلاس را بساز")).not.toHaveAttribute("aria-busy");
});

test("an offer that was opened without a network learns of last year's class once there is one", async () => {
  const lastYear = await seedClassroom({ name: "چهارم نرگس", yearStart: 1404 });
  const [maryam] = await seedStudents(lastYear, 1);
  server.refuse("GET /organization/offers/offer", 500, { code: "unknown" });
  setOnline(false);
  await openOffer();
  await expect.element(button("بپذیر و کلاس را بساز")).not.toHaveAttribute("aria-busy");
  const knownPersons = [{ orgStudentId: "s1", personId: maryam?.personId }];
  server.answer("GET /organization/offers/offer", () => ({ ...OFFER, students: STUDENTS, knownPersons }));
  setOnline(true);
  await expect
    .element(page.getByRole("checkbox", { name: /کلاس پارسالت «چهارم نرگس» بایگانی شود/ }))
    .toBeChecked();
});

test("an offer isn't accepted before she can see last year's class in it, also where the phone takes itself for connected", async () => {
  const lastYear = await seedClassroom({ name: "چهارم نرگس", yearStart: 1404 });
  const [maryam] = await seedStudents(lastYear, 1);
  server.answer("GET /organization/offers/offer", () => Promise.reject(new TypeError("Failed to fetch")));
  await openOffer();
  await expect.element(button("بپذیر و کلاس را بساز")).not.toHaveAttribute("aria-busy");
  await button("بپذیر و کلاس را بساز").click();
  await expect.element(page.getByText("اینترنت در دسترس نیست؛ وصل شو و دوباره بزن")).toBeVisible();

  const knownPersons = [{ orgStudentId: "s1", personId: maryam?.personId }];
  server.answer("GET /organization/offers/offer", () => ({ ...OFFER, students: STUDENTS, knownPersons }));
  await button("بپذیر و کلاس را بساز").click();
  await expect.element(page.getByRole("checkbox", { name: /کلاس پارسالت «چهارم نرگس»/ })).toBeChecked();
  await button("بپذیر و کلاس را بساز").click();
  await expect.element(page.getByText("کلاس از طرف «دبستان بهار» آماده است")).toBeVisible();
  const students = await repositories.student.getByClassroomId("org-class");
  expect(students.find(({ id }) => id === "s1")?.personId).toBe(maryam?.personId);
});

test.each([
  ["بپذیر و کلاس را بساز", "کلاس از طرف «دبستان بهار» آماده است"],
  ["ادامه", "دیدن جفت‌ها"],
])(
  "where the missing answer brings nothing to decide, the press on «%s» that has asked for it goes on",
  async (name, next) => {
    if (name === "ادامه") await seedClassroom({ yearStart: 1405 });
    server.answer("GET /organization/offers/offer", () => Promise.reject(new TypeError("Failed to fetch")));
    await openOffer();
    if (name === "ادامه") await page.getByRole("radio", { name: /همین کلاس خودم است/ }).click();
    await expect.element(button(name)).not.toHaveAttribute("aria-busy");
    server.answer("GET /organization/offers/offer", () => ({ ...OFFER, students: STUDENTS }));
    await button(name).click();
    await expect.element(page.getByText(next)).toBeVisible();
  },
);

test("she joins the offer to her own class, decides what differs, and keeps her rows", async () => {
  const classroom = await seedClassroom({ name: "کلاس من", yearStart: 1405 });
  const [maryam] = await seedStudents(classroom, 1, { firstName: "مريم", lastName: "نادری" });
  const [zahra] = await seedStudents(classroom, 1, { firstName: "زهرا سادات", lastName: "کریمی" });
  server.answer("GET /organization/offers/offer", ({ path }) => ({
    ...OFFER,
    students: STUDENTS,
    ...(path.includes("classroomId") && {
      pairs: [{ orgStudentId: "s2", studentRecordId: zahra?.id, method: "bidx" }],
    }),
  }));
  await openOffer();
  await page.getByRole("radio", { name: /همین کلاس خودم است/ }).click();
  await button("ادامه").click();
  await button("دیدن جفت‌ها").click();
  await expect.element(page.getByText("۱ جفت، ۲ افزوده، ۱ می‌ماند")).toBeVisible();
  await page.getByRole("checkbox", { name: /مریم نادری/ }).click();
  await button("پذیرش با ۲ جفت").click();

  await expect.element(button("ثبت")).toBeDisabled();
  await page.getByRole("radio", { name: /ثبت خودم/ }).click();
  await button("ثبت").click();
  await expect.element(page.getByText(/^۲ دانش‌آموز جفت شد\. ۱ دانش‌آموز از فهرست/)).toBeVisible();
  const students = await repositories.student.getByClassroomId(classroom.id);
  expect(students.map(({ id }) => id).sort()).toEqual([maryam?.id, zahra?.id, "s3"].sort());
  expect(students.find(({ id }) => id === zahra?.id)?.firstName).toBe("زهرا سادات");
});

test("a refusal is told in the sheet; a declined offer closes it", async () => {
  server.refuse("POST /organization/offers/offer/accept", 404, { code: "offer_not_found" });
  await openOffer();
  await button("بپذیر و کلاس را بساز").click();
  await expect.element(page.getByText("این پیشنهاد دیگر باز نیست (شاید مدرسه پسش گرفته)")).toBeVisible();
  server.answer("POST /organization/offers/offer/decline", () => ({}));
  await button("نمی‌پذیرم").click();
  await button("رد پیشنهاد").click();
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
});
