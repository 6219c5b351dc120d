import { Hono } from "hono";
import { cors } from "hono/cors";
import { aiCalls } from "./calls/ai";
import { backupCalls } from "./calls/backup";
import { contentCalls } from "./calls/content";
import { deletionCalls } from "./calls/deletion";
import { deviceCalls } from "./calls/devices";
import { healthCalls } from "./calls/health";
import { messageCalls } from "./calls/messages";
import { organizationCalls } from "./calls/organization";
import { reportCalls } from "./calls/reports";
import { signInCalls } from "./calls/sign-in";
import { syncCalls } from "./calls/sync";
import { versionCalls } from "./calls/versions";
import { isOutage } from "./database/postgres-database";
import { answerError, CallError, internalError, logFailure, notFoundError, unavailableError } from "./errors";
import type { Services } from "./services";
import type { Site } from "./site/site";

export type CallGroup = (api: Hono, services: Services) => void;

/** One file under calls/ for each group; its paths stand under /api/v1. */
export const CALL_GROUPS: readonly CallGroup[] = [
  healthCalls,
  deviceCalls,
  signInCalls,
  versionCalls,
  messageCalls,
  reportCalls,
  contentCalls,
  syncCalls,
  aiCalls,
  backupCalls,
  deletionCalls,
  organizationCalls,
];

export function createApp(services: Services, groups: readonly CallGroup[], site?: Site) {
  const app = new Hono();
  app.use(
    "/api/*",
    cors({
      origin: "*",
      allowHeaders: ["Authorization", "Content-Type", "Content-Encoding"],
      exposeHeaders: ["Retry-After", "X-Sync-Replayed", "Accept-Encoding"],
      maxAge: 86_400,
    }),
  );
  // A shared computer must not keep what somebody has read there after she has left.
  app.use("/api/*", async (context, next) => {
    await next();
    if (!context.res.headers.has("Cache-Control")) context.header("Cache-Control", "no-store");
  });
  const api = new Hono();
  for (const group of groups) group(api, services);
  app.route("/api/v1", api);
  app.all("/api/*", (context) => answerError(context, notFoundError()));

  if (site) app.get("*", (context) => site.answer(context));
  app.notFound((context) => answerError(context, notFoundError()));
  app.onError((error, context) => {
    if (error instanceof CallError) return answerError(context, error);
    logFailure(`${context.req.method} ${context.req.path} failed`, error);
    return answerError(context, isOutage(error) ? unavailableError() : internalError());
  });
  return app;
}
