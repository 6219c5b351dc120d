import type { Hono } from "hono";
import { z } from "zod";
import type { Services } from "../services";

const release = z.object({
  latest: z.number(),
  minSupported: z.number().nullable(),
  versionName: z.string(),
  releaseNotes: z.string().nullable(),
  downloadUrl: z.string().nullable(),
});
const noRelease = {
  latest: null,
  minSupported: null,
  versionName: null,
  releaseNotes: null,
  downloadUrl: null,
};

export function versionCalls(api: Hono, { database }: Services) {
  api.get("/app/version", async (context) => {
    // The one published last, not the highest: a mistaken number can be taken back.
    const [newest] = await database.select(
      release,
      `SELECT build AS latest, min_supported AS "minSupported", name AS "versionName", notes AS "releaseNotes",
        download_url AS "downloadUrl" FROM versions ORDER BY id DESC LIMIT 1`,
    );
    return context.json(newest ?? noRelease);
  });
}
