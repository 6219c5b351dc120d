import type { Hono } from "hono";
import type { Services } from "../services";

/** For whoever watches over the server: it answers, and so does its database. */
export function healthCalls(api: Hono, { database }: Services) {
  api.get("/health", async (context) => {
    await database.run("SELECT count(*) FROM schema_migrations");
    return context.json({ status: "ok" });
  });
}
