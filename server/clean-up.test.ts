import { expect, test, vi } from "vitest";
import { z } from "zod";
import { cleanUp } from "./clean-up";
import { openServer } from "./server";
import { startTestServer, temporaryFolder } from "./testing/test-server";

test("sign-in codes are gone a day later, also those of a number that never asked again", async () => {
  const server = await startTestServer();
  const { token } = await server.register();
  await server.signIn(token, "09121234567");
  const codes = () =>
    server.database.select(z.object({ phone: z.string() }), "SELECT phone FROM sign_in_codes");

  server.advance(23 * 3_600_000);
  await server.cleanUp();
  expect(await codes()).toHaveLength(1);
  server.advance(3_600_000);
  await server.cleanUp();
  expect(await codes()).toEqual([]);
});

test("a chore that fails is told to the log, and the next ones are done", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const server = await openServer({ dataDir: temporaryFolder() });
  const next = vi.fn(async () => {});
  const oldFiles = async () => {
    throw new Error("disk is gone");
  };
  await cleanUp(server, [oldFiles, next]);
  expect(next).toHaveBeenCalledOnce();
  expect(log).toHaveBeenCalledWith(expect.stringMatching(/"oldFiles" failed.*disk is gone/s));
  server.close();
});
