import type { Hono } from "hono";
import { z } from "zod";
import type { Services } from "../services";

/** For whoever watches over the server: it answers, and so does its database. */
export function healthCalls(api: Hono, { database }: Services) {
  api.get("/health", async (context) => {
    await database.select(z.unknown(), "SELECT number FROM schema_migrations LIMIT 1");
    return context.json({ status: "ok" });
  });
}
