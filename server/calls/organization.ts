import type { Context, Hono } from "hono";
import { z } from "zod";
import { SYNC_ID_PATTERN } from "@/store/rules/sync-entities";
import { authorize } from "../authorize";
import { readBody } from "../body";
import { CallError } from "../errors";
import { acceptOffer } from "../school/accept-offer";
import { changesOf } from "../school/class-list";
import { offerDetail } from "../school/offer-detail";
import {
  alreadyAcceptedError,
  findLink,
  findLinks,
  findOffers,
  findOpenOffer,
  isLink,
  linkAnswer,
  offerAnswer,
  offerNotFoundError,
  scheduleOf,
  type Teacher,
} from "../school/offers";
import { learnPersons, personsOfPairs } from "../school/persons";
import { scopeOf, sharesOf } from "../school/shares";
import type { Services } from "../services";

const id = z.string().regex(SYNC_ID_PATTERN);
const pairs = z.array(z.object({ orgStudentId: id, studentRecordId: id }));
const persons = z.array(z.object({ orgStudentId: id, personId: id })).default([]);
const acceptance = z.discriminatedUnion("mode", [
  z.object({ mode: z.literal("new"), pairs: pairs.max(0).default([]), persons }),
  z.object({ mode: z.literal("merge"), classroomRecordId: id, pairs, persons }),
]);
const relinking = z.object({ pairs });
const scope = z.object({
  aggregate: z.boolean(),
  detail: z.boolean(),
  categories: z.object({
    behavior: z.boolean(),
    behaviorReason: z.boolean(),
    meetings: z.boolean(),
    notes: z.boolean(),
  }),
  consentText: z.number().int(),
});
const phoneRow = z.object({ phone: z.string().nullable() });

/** What a school and a teacher have to do with each other: its lists for her, and her permissions for it. */
export function organizationCalls(api: Hono, services: Services) {
  const { database, encryption, now } = services;

  api.get("/organization/offers", async (context) => {
    const teacher = await findTeacher(context);
    const offers = teacher ? await findOffers(database, teacher) : [];
    const open = offers.filter((offer) =>
      isLink(offer) ? offer.is_callers : !offer.answer && !offer.is_archived,
    );
    return context.json({ offers: open.map(offerAnswer) });
  });

  api.get("/organization/offers/:id", async (context) => {
    const teacher = await teacherOf(context);
    const offer = await findOpenOffer(database, teacher, context.req.param("id"));
    return context.json(await offerDetail(services, teacher, offer, context.req.query("classroomId")));
  });

  api.post("/organization/offers/:id/accept", async (context) => {
    const teacher = await teacherOf(context);
    const body = await readBody(context, acceptance);
    const link = await database.transaction((queries) =>
      acceptOffer(queries, encryption, teacher, context.req.param("id"), body, now()),
    );
    return context.json({ ...(await offerDetail(services, teacher, link)), ...linkAnswer(link) });
  });

  api.post("/organization/offers/:id/decline", async (context) => {
    const teacher = await teacherOf(context);
    const offers = await findOffers(database, teacher);
    const offer = offers.find((other) => other.id === context.req.param("id"));
    if (!offer || offer.answer === "left") throw offerNotFoundError();
    const isDeclined = await database.run(
      `UPDATE school_offers SET answer = 'declined', answered_at = ?, account_id = ?
        WHERE id = ? AND coalesce(answer, 'declined') = 'declined'`,
      [now(), teacher.accountId, offer.id],
    );
    if (!isDeclined) throw alreadyAcceptedError();
    return context.json({});
  });

  api.get("/organization/links", async (context) => {
    const links = await findLinks(database, await teacherOf(context));
    return context.json({ links: links.map(linkAnswer) });
  });

  api.get("/organization/links/changes", async (context) => {
    const teacher = await teacherOf(context);
    const link = await findLink(database, teacher, context.req.query("link") ?? "");
    const asked = Number(context.req.query("since"));
    const since = Number.isSafeInteger(asked) ? asked : 0;
    return context.json({
      ...(await changesOf(database, encryption, teacher, link, since)),
      sealsSchoolFile: link.seals_school_file === 1,
      schedule: scheduleOf(link),
    });
  });

  api.post("/organization/links/:id/leave", async (context) => {
    const link = await findLink(database, await teacherOf(context), context.req.param("id"));
    await database.run("UPDATE school_offers SET answer = 'left', answered_at = ? WHERE id = ?", [
      now(),
      link.id,
    ]);
    return context.json({});
  });

  api.post("/organization/links/:id/relink", async (context) => {
    const teacher = await teacherOf(context);
    const { pairs } = await readBody(context, relinking);
    const relinked = await database.transaction(async (queries) => {
      const link = await findLink(queries, teacher, context.req.param("id"));
      const paired = await personsOfPairs(queries, encryption, teacher.accountId, link, pairs);
      return learnPersons(queries, teacher.accountId, link.school_id, paired);
    });
    return context.json({ relinked });
  });

  api.get("/organization/shares", async (context) => {
    const links = await findLinks(database, await teacherOf(context));
    const shares = await sharesOf(
      database,
      links.map(({ link_id }) => link_id),
    );
    return context.json({ shares });
  });

  api.post("/organization/shares/:id", async (context) => {
    const teacher = await teacherOf(context);
    const { consentText, ...chosen } = await readBody(context, scope);
    const { school_id, link_id } = await findLink(database, teacher, context.req.param("id"));
    await database.run(
      `INSERT INTO school_consents (school_id, link_id, account_id, device_id, chosen_at, consent_text, scope)
        VALUES (?, ?, ?, ?, ?, ?, ?)`,
      [
        ...[school_id, link_id, teacher.accountId, teacher.deviceId, now(), consentText],
        JSON.stringify(scopeOf(chosen)),
      ],
    );
    const [share] = await sharesOf(database, [link_id]);
    return context.json({ share });
  });

  async function findTeacher(context: Context): Promise<Teacher | undefined> {
    const { accountId, deviceId } = await authorize(context, services);
    const [account] = await database.select(phoneRow, "SELECT phone FROM accounts WHERE id = ?", [accountId]);
    return account?.phone ? { accountId, deviceId, phone: account.phone } : undefined;
  }

  /** An empty list would tell a device without a number that all its links are cut. */
  async function teacherOf(context: Context): Promise<Teacher> {
    const teacher = await findTeacher(context);
    if (teacher) return teacher;
    throw new CallError(403, "phone_required", "برای این کار باید با شماره‌ات وارد شده باشی.");
  }
}
