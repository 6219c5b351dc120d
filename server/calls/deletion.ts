import type { Hono } from "hono";
import { z } from "zod";
import { deleteAccount } from "../account-deletion";
import { authorize } from "../authorize";
import { removeForgottenContainers } from "../backup/backups";
import { readBody } from "../body";
import { CallError, logFailure } from "../errors";
import type { Services } from "../services";

const confirmation = z.object({ confirm: z.string().optional() });
const holdings = z.object({ syncRecords: z.number(), backups: z.number(), hasPhone: z.number() });

/** How a teacher takes everything back that the server knows of her. */
export function deletionCalls(api: Hono, services: Services) {
  const { database, now } = services;

  api.get("/account/deletion-preview", async (context) => {
    const { accountId } = await authorize(context, services);
    const [found] = await database.select(
      holdings,
      `SELECT (SELECT count(*) FROM sync_rows WHERE account_id = accounts.id AND is_live = 1) AS "syncRecords",
        (SELECT count(*) FROM backups WHERE account_id = accounts.id AND committed_at IS NOT NULL) AS backups,
        phone IS NOT NULL AS "hasPhone" FROM accounts WHERE id = ?`,
      [accountId],
    );
    return context.json({ ...found, hasPhone: found?.hasPhone === 1 });
  });

  api.post("/account/delete", async (context) => {
    const { accountId } = await authorize(context, services);
    const { confirm } = await readBody(context, confirmation);
    if (confirm !== "حذف")
      throw new CallError(400, "confirmation_required", "برای تأیید، واژه‌ی «حذف» را بنویس.");
    const isNew = await database
      .transaction((queries) => deleteAccount(queries, accountId, now()))
      .catch((error) => {
        logFailure("An account can't be deleted", error);
        throw new CallError(
          500,
          "deletion_failed",
          "حذف انجام نشد و چیزی پاک نشده است. کمی بعد دوباره تلاش کن.",
        );
      });
    if (!isNew) throw new CallError(409, "already_deleted", "این حساب پیش از این حذف شده است.");
    await removeForgottenContainers(services);
    return context.json({});
  });
}
