import { beforeEach, expect, test } from "vitest";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { installServer } from "@/testing/fake-server";
import { NO_CATEGORIES, schoolOfferApi } from "./school-offer-api";

freshDatabase();
let server: ReturnType<typeof installServer>;
beforeEach(async () => {
  server = installServer();
  await repositories.appSettings.ensureSettings();
  await repositories.appSettings.patch({ deviceToken: "token-1" });
});

const student = { id: "s1", firstName: "سارا", lastName: "احمدی" };

test("an offer without any field is one to read all the same, and what is no offer is left out", async () => {
  server.answer("GET /organization/offers", () => ({
    offers: [
      { offerId: "o1", kind: "Subject", status: "done", classroom: { branch: "hum", yearStart: 1405 } },
      7,
    ],
  }));
  expect(await schoolOfferApi.offers()).toEqual({
    ok: true,
    data: [
      {
        offerId: "o1",
        organizationId: "",
        organizationName: "",
        status: "pending",
        kind: "homeroom",
        subjectIds: [],
        classroom: {
          orgClassroomId: "",
          name: "",
          grade: null,
          stream: "hum",
          academicYearText: null,
          startYear: 1405,
        },
        createdAt: null,
      },
    ],
  });
  server.answer("GET /organization/offers", () => "");
  expect(await schoolOfferApi.offers()).toEqual({ ok: true, data: [] });
});

test("an open offer shows names, an accepted one brings the whole list", async () => {
  const answer = {
    students: [{ ...student, hasNationalCode: true }, { firstName: "بی شناسه" }],
    pairs: [
      { orgStudentId: "s1", studentRecordId: "r1", method: "bidx" },
      { orgStudentId: "s1", studentRecordId: "r2", method: "name" },
    ],
    knownPersons: [{ orgStudentId: "s1", personId: "p1" }, { orgStudentId: "s2" }],
    schedule: { cells: [] },
  };
  server.answer("GET /organization/offers/o%2F1", () => answer);
  expect(await schoolOfferApi.detail("o/1", "my class")).toMatchObject({
    data: {
      preview: [{ ...student, hasNationalCode: true }],
      roster: [],
      rosterIncomplete: false,
      pairs: [{ orgStudentId: "s1", studentRecordId: "r1", method: "bidx" }],
      knownPersons: [{ orgStudentId: "s1", person: "p1" }],
      schedule: { cells: [], rotationAnchor: null },
    },
  });
  expect(server.calls[0]?.path).toBe("/organization/offers/o%2F1?classroomId=my%20class");

  const accepted = { ...answer, status: "accepted", linkId: "l1", classroomRecordId: "c1" };
  server.answer("POST /organization/offers/o1/accept", () => accepted);
  expect(await schoolOfferApi.accept("o1", { mode: "new", pairs: [], persons: [] })).toMatchObject({
    data: {
      linkId: "l1",
      classroomRecordId: "c1",
      preview: [{ hasNationalCode: false }],
      roster: [student],
      rosterIncomplete: true,
    },
  });
  expect(server.bodiesOf("POST /organization/offers/o1/accept")).toEqual([{ mode: "new", pairs: [] }]);
});

test("an answer without links ends none", async () => {
  server.answer("GET /organization/links", () => "");
  expect(await schoolOfferApi.links()).toMatchObject({ ok: false });
  server.answer("GET /organization/links", () => ({ links: [{ linkId: "l1" }] }));
  expect(await schoolOfferApi.links()).toMatchObject({ data: [{ linkId: "l1", linkedAt: null }] });
});

test.each([
  [12.7, {}, "12", 12.7],
  [-3, { nextCursor: 9 }, "0", 9],
])("the feed after %d goes on where the server says", async (cursor, answer, since, next) => {
  server.answer("GET /organization/links/changes", () => ({ ...answer, changes: [{ entity: "students" }] }));
  expect(await schoolOfferApi.changes("l1", cursor)).toMatchObject({
    data: {
      nextCursor: next,
      hasMore: false,
      changes: [{ entity: "students", id: "", seq: 0, deleted: false, moved: false, payload: null }],
    },
  });
  expect(server.calls[0]?.path).toBe(`/organization/links/changes?link=l1&since=${since}`);
});

test("a permission without the students' details has no categories, and no reasons without their points", async () => {
  const categories = { ...NO_CATEGORIES, behaviorReason: true, notes: true };
  server.answer("POST /organization/shares/l1", ({ body }) => ({ share: { linkId: "l1", ...body } }));
  expect(await schoolOfferApi.setShare("l1", { aggregate: true, detail: true, categories })).toMatchObject({
    data: { aggregate: true, detail: true, categories: { ...NO_CATEGORIES, notes: true }, updatedAt: null },
  });
  await schoolOfferApi.setShare("l1", { aggregate: true, detail: false, categories });
  expect(server.bodiesOf("POST /organization/shares/l1")).toEqual([
    { aggregate: true, detail: true, categories, consentText: 7 },
    { aggregate: true, detail: false, categories: NO_CATEGORIES, consentText: 7 },
  ]);
  server.answer("GET /organization/shares", () => ({ shares: [{ linkId: "l1" }] }));
  const shares = await schoolOfferApi.shares();
  expect(shares.ok && shares.data[0]?.categories).toBeUndefined();
});

test.each([
  ["link_conflict", "link_conflict"],
  ["unauthorized", "not_registered"],
  ["school_burnt_down", "unknown"],
])("the refusal %s becomes %s", async (code, error) => {
  server.refuse("POST /organization/links/l1/leave", 409, { code });
  expect(await schoolOfferApi.leave("l1")).toEqual({ ok: false, error });
});

test("without a network the answer is offline, without a registration nothing is asked", async () => {
  server.answer("GET /organization/offers", () => Promise.reject(new TypeError("Failed to fetch")));
  server.answer("POST /organization/offers/o1/decline", () =>
    Promise.reject(new TypeError("Failed to fetch")),
  );
  expect(await schoolOfferApi.decline("o1")).toEqual({ ok: false, error: "offline" });
  const asked = server.calls.length;
  await repositories.appSettings.patch({ deviceToken: undefined });
  expect(await schoolOfferApi.decline("o1")).toEqual({ ok: false, error: "not_registered" });
  expect(server.calls).toHaveLength(asked);
});
