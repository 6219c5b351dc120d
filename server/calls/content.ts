import { promisify } from "node:util";
import { gunzip } from "node:zlib";
import type { Hono } from "hono";
import { z } from "zod";
import type { ContentManifest, DownloadTicket } from "@/content/model/content-files";
import { getSchoolMonth, toJalali } from "@/store/rules/dates";
import { MAX_GRADE, MIN_GRADE } from "@/store/rules/grades";
import { authorize } from "../authorize";
import { readBody } from "../body";
import { CallError, notFoundError } from "../errors";
import type { Services } from "../services";
import { acceptedEncodings } from "../site/site";
import { tehranDayOf } from "../tehran-day";

const wanted = z.object({ grade: z.number(), section: z.number() });
const packageRow = z.object({
  section: z.number(),
  version: z.number(),
  topicCount: z.number(),
  sizeBytes: z.number(),
});
const indexRow = z.object({ checksum: z.string() });
const ticketRow = z.object({ checksum: z.string(), version: z.number() });
const fileRow = z.object({ gzipped: z.instanceof(ArrayBuffer) });

/** The lesson plans of a grade: what there is, and the files. */
export function contentCalls(api: Hono, services: Services) {
  const { database, now } = services;

  api.get("/content/manifest", async (context) => {
    await authorize(context, services);
    const grade = checkGrade(Number(context.req.query("grade")));
    const packages = await database.select(
      packageRow,
      `SELECT section, version, topic_count AS "topicCount", size_bytes AS "sizeBytes" FROM content_sections
        WHERE grade = ? AND is_offered = 1 ORDER BY section`,
      [grade],
    );
    const [index] = await database.select(
      indexRow,
      "SELECT index_checksum AS checksum FROM content_grades WHERE grade = ?",
      [grade],
    );
    const manifest: ContentManifest = {
      packages,
      index: index && { url: urlOf(index.checksum), checksum: index.checksum },
      currentSection: schoolMonthInTehran(now()) ?? undefined,
    };
    return context.json(manifest);
  });

  api.post("/content/download-url", async (context) => {
    await authorize(context, services);
    const { grade, section } = await readBody(context, wanted);
    const [found] = Number.isSafeInteger(section)
      ? await database.select(
          ticketRow,
          "SELECT checksum, version FROM content_sections WHERE grade = ? AND section = ? AND is_offered = 1",
          [checkGrade(grade), section],
        )
      : [];
    if (!found) throw new CallError(404, "section_not_found", "طرح درس‌های این بخش در سرور نیست.");
    const ticket: DownloadTicket = { url: urlOf(found.checksum), ...found };
    return context.json(ticket);
  });

  api.get("/content/files/:checksum", async (context) => {
    const [file] = await database.select(fileRow, "SELECT gzipped FROM content_files WHERE checksum = ?", [
      context.req.param("checksum"),
    ]);
    if (!file) throw notFoundError();
    const headers = {
      "Content-Type": "application/json",
      "Cache-Control": "public, max-age=31536000, immutable",
      Vary: "Accept-Encoding",
    };
    if (acceptedEncodings(context.req.header("Accept-Encoding")).includes("gzip"))
      return context.body(file.gzipped, 200, { ...headers, "Content-Encoding": "gzip" });
    return context.body(await promisify(gunzip)(file.gzipped), 200, headers);
  });
}

/** Relative to both calls that give it, so that it holds behind every proxy. */
const urlOf = (checksum: string) => `files/${checksum}`;

function checkGrade(grade: number): number {
  if (Number.isInteger(grade) && grade >= MIN_GRADE && grade <= MAX_GRADE) return grade;
  throw new CallError(400, "invalid_grade", "پایه‌ی درخواست‌شده درست نیست.");
}

function schoolMonthInTehran(now: number): number | null {
  return getSchoolMonth(toJalali(tehranDayOf(now)).jm);
}
