import { readdir, readFile } from "node:fs/promises";
import { join } from "node:path";
import { gunzipSync } from "node:zlib";
import { expect, test } from "./journey";
import { press, setUpThirdGrade } from "./wizard";

test("a backup goes to the server by itself, and nobody there finds a pupil in it", async ({
  connection,
  page,
  server,
}) => {
  await page.goto("/");
  await setUpThirdGrade(page, [["مریم", "نادری"]]);
  await press(page, "شروع استفاده از دورویک معلم");
  await page.waitForURL("/home");
  await page.reload();
  await expect.poll(() => connection.calls).toContain("POST /api/v1/backup/commit");

  const folder = join(server.dataDir, "backups");
  const [name = ""] = await readdir(folder);
  const container = await readFile(join(folder, name));
  expect(container.subarray(0, 3).toString()).toBe("DVB");
  // Neither as it is nor unpacked.
  expect(container.includes("مریم")).toBe(false);
  expect(() => gunzipSync(container.subarray(19))).toThrow();
});
