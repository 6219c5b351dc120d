import { expect, test, vi } from "vitest";
import { z } from "zod";
import { startTestServer } from "../testing/test-server";

const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;
const PHONE = "09121234567";

type Server = Awaited<ReturnType<typeof startTestServer>>;

/** The answer, or the refusal with its numbers. */
async function post(
  server: Server,
  token: string,
  path: string,
  body: object,
  headers?: Record<string, string>,
) {
  const { answer } = await server.call("POST", `/auth/otp/${path}`, { token, body, headers });
  if (!answer.error) return answer;
  const { message, ...error } = answer.error;
  expect(message).toMatch(/[آ-ی]/);
  return error;
}

const wrong = (code: string | undefined) => (code === "00000" ? "00001" : "00000");

test.each([
  ["09121234567", PHONE],
  ["+98 912 123 4567", PHONE],
  ["00989121234567", PHONE],
  ["۰۹۱۲-۱۲۳-۴۵۶۷", PHONE],
  ["٩١٢١٢٣٤٥٦٧", PHONE],
  ["02112345678", undefined],
  ["0912123456", undefined],
  ["091212345678", undefined],
  ["", undefined],
])("the number written %s is %s", async (text, phone) => {
  const server = await startTestServer();
  const { token } = await server.register();
  expect(await post(server, token, "request", { phone: text })).toEqual(
    phone ? { phone, resendAfter: 60 } : { code: "invalid_phone" },
  );
  expect(server.codesFor(PHONE)).toHaveLength(phone ? 1 : 0);
});

test("a code binds the number once, however often it arrives", async () => {
  const server = await startTestServer();
  const { token } = await server.register();
  await post(server, token, "request", { phone: PHONE });
  const [code = ""] = server.codesFor(PHONE);
  expect(code).toMatch(/^\d{5}$/);
  const persian = code.replace(/\d/g, (digit) => "۰۱۲۳۴۵۶۷۸۹"[Number(digit)] ?? "");

  const bound = { phone: PHONE, action: "bound", evictedDevices: 0 };
  const attempts = [code, persian, code].map((text) =>
    post(server, token, "verify", { phone: PHONE, code: text }),
  );
  expect(await Promise.all(attempts)).toEqual([bound, bound, bound]);
  server.advance(119 * SECOND);
  expect(await post(server, token, "verify", { phone: PHONE, code })).toEqual(bound);
  server.advance(SECOND);
  expect(await post(server, token, "verify", { phone: PHONE, code })).toEqual({ code: "otp_expired" });
  expect(await server.signIn(token, PHONE)).toEqual({ ...bound, action: "already_bound" });
});

test("a request that arrives again within 30 s is the same request, one after that comes too soon", async () => {
  const server = await startTestServer();
  const [{ token }, other] = [await server.register(), await server.register()];
  const sent = { phone: PHONE, resendAfter: 60 };
  const requests = Array.from({ length: 5 }, () => post(server, token, "request", { phone: PHONE }));
  expect(await Promise.all(requests)).toEqual(requests.map(() => sent));
  server.advance(29 * SECOND);
  expect(await post(server, token, "request", { phone: PHONE })).toEqual(sent);
  expect(await post(server, other.token, "request", { phone: PHONE })).toEqual({
    code: "resend_too_soon",
    retryAfter: 31,
  });
  server.advance(SECOND);
  expect(await post(server, token, "request", { phone: PHONE })).toEqual({
    code: "resend_too_soon",
    retryAfter: 30,
  });
  expect(server.codesFor(PHONE)).toHaveLength(1);
  server.advance(30 * SECOND);
  expect(await post(server, token, "request", { phone: PHONE })).toEqual(sent);
  expect(server.codesFor(PHONE)).toHaveLength(2);
});

test("the next device needn't wait once the first one's code has proved whose the number is", async () => {
  const server = await startTestServer();
  const [phone, tablet] = [await server.register(), await server.register()];
  expect(await server.signIn(phone.token, PHONE)).toMatchObject({ action: "bound" });
  expect(await server.signIn(tablet.token, PHONE)).toMatchObject({ action: "recovered" });
  // The first device's request arrives a second time.
  expect(await post(server, phone.token, "request", { phone: PHONE })).toMatchObject({ phone: PHONE });
  expect(server.codesFor(PHONE)).toHaveLength(2);
});

test("a code has five tries, also when they all come at once, and then needs a successor", async () => {
  const server = await startTestServer();
  const { token } = await server.register();
  await post(server, token, "request", { phone: PHONE });
  const [code] = server.codesFor(PHONE);
  const tries = Array.from({ length: 20 }, () =>
    post(server, token, "verify", { phone: PHONE, code: wrong(code) }),
  );
  const answers = await Promise.all(tries);

  const counted = answers.filter((answer) => answer.code === "otp_invalid");
  expect(counted.map((answer) => answer.attemptsRemaining).sort()).toEqual([0, 1, 2, 3, 4]);
  expect(answers.filter((answer) => answer.code === "too_many_attempts")).toHaveLength(15);
  expect(await post(server, token, "verify", { phone: PHONE, code })).toEqual({ code: "too_many_attempts" });
  // No new message goes out yet, so none is promised.
  expect(await post(server, token, "request", { phone: PHONE })).toMatchObject({ code: "resend_too_soon" });
  server.advance(MINUTE);
  expect(await server.signIn(token, PHONE)).toMatchObject({ action: "bound" });
});

test("a code works only on the device that asked for it, and only for its number", async () => {
  const server = await startTestServer();
  const [{ token }, other] = [await server.register(), await server.register()];
  await post(server, token, "request", { phone: PHONE });
  const [code] = server.codesFor(PHONE);
  expect(await post(server, other.token, "verify", { phone: PHONE, code })).toEqual({ code: "otp_expired" });
  expect(await post(server, token, "verify", { phone: "09351234567", code })).toEqual({
    code: "otp_expired",
  });
  expect(await post(server, token, "verify", { phone: PHONE, code: "123" })).toEqual({
    code: "invalid_code",
  });
  expect(await post(server, token, "verify", { phone: PHONE, code })).toMatchObject({ action: "bound" });
});

test("the database holds no code that could be found by trying", async () => {
  const server = await startTestServer();
  const { token } = await server.register();
  await post(server, token, "request", { phone: PHONE });
  const [code = ""] = server.codesFor(PHONE);
  const rows = await server.database.select(z.record(z.string(), z.unknown()), "SELECT * FROM sign_in_codes");
  expect(Object.values(rows[0] ?? {}).filter((value) => String(value) === code)).toEqual([]);
});

test("a number gets five codes an hour and ten a day from one address", async () => {
  const server = await startTestServer();
  const ask = async () => post(server, (await server.register()).token, "request", { phone: PHONE });
  for (let hour = 0; hour < 2; hour++) {
    for (let count = 0; count < 5; count++) {
      expect(await ask()).toMatchObject({ phone: PHONE });
      server.advance(MINUTE);
    }
    expect(await ask()).toEqual({
      code: "phone_rate_limited",
      retryAfter: hour ? 22 * 3600 + 50 * 60 : 55 * 60,
    });
    server.advance(HOUR);
  }
  expect(await ask()).toMatchObject({ code: "phone_rate_limited" });
  server.advance(22 * HOUR);
  expect(await ask()).toMatchObject({ phone: PHONE });
});

test("an address gets 200 codes an hour; a caller can't pretend another one", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const server = await startTestServer();
  const { token } = await server.register();
  const requests = Array.from({ length: 210 }, (_, index) =>
    post(
      server,
      token,
      "request",
      { phone: `09121234${100 + index}` },
      { "X-Forwarded-For": `10.0.0.${index}` },
    ),
  );
  const refused = (await Promise.all(requests)).filter((answer) => answer.code);
  expect(refused).toHaveLength(10);
  expect(refused[0]).toEqual({ code: "ip_rate_limited", retryAfter: 3600 });
});

test("strangers elsewhere can't keep a teacher from signing in, until her number had twenty codes a day", async () => {
  const server = await startTestServer({ reverseProxies: 1 });
  const ask = async (address: string) => {
    server.advance(MINUTE);
    const { token } = await server.register();
    return post(server, token, "request", { phone: PHONE }, { "X-Forwarded-For": address });
  };
  for (let count = 0; count < 5; count++) await ask("10.0.0.1");
  expect(await ask("10.0.0.1")).toMatchObject({ code: "phone_rate_limited" });
  for (let count = 0; count < 15; count++)
    expect(await ask(`10.0.1.${count % 3}`)).toMatchObject({ phone: PHONE });
  expect(await ask("10.0.2.1")).toMatchObject({ code: "phone_rate_limited" });
});

test("an address that guesses over many numbers gets no more codes", async () => {
  const server = await startTestServer();
  const guess = async (phone: string, tries: number) => {
    const { token } = await server.register();
    const answer = await post(server, token, "request", { phone });
    const [code] = server.codesFor(phone);
    for (let count = 0; count < tries; count++)
      await post(server, token, "verify", { phone, code: wrong(code) });
    return { answer, accept: () => post(server, token, "verify", { phone, code }) };
  };
  // A whole school that mistypes, and then doesn't.
  for (let teacher = 0; teacher < 30; teacher++) await (await guess(`09121230${100 + teacher}`, 4)).accept();
  for (let number = 0; number < 20; number++)
    expect((await guess(`09121231${100 + number}`, 5)).answer.code).toBeUndefined();
  expect((await guess(PHONE, 0)).answer).toMatchObject({ code: "ip_rate_limited" });
});

test("behind a reverse proxy each caller has the address that the proxy saw", async () => {
  const server = await startTestServer({ reverseProxies: 1 });
  const { token } = await server.register();
  const requests = Array.from({ length: 62 }, (_, index) =>
    post(
      server,
      token,
      "request",
      { phone: `091212345${10 + index}` },
      { "X-Forwarded-For": `1.2.3.${index}, 10.0.0.${index % 2}` },
    ),
  );
  expect((await Promise.all(requests)).filter((answer) => answer.code)).toEqual([]);
});

test("a number that has an account brings the device there, and the longest unseen device makes room", async () => {
  const server = await startTestServer();
  const devices = [];
  for (let count = 0; count < 4; count++) {
    const device = await server.register();
    devices.push(device);
    server.advance(10 * MINUTE);
    expect(await server.signIn(device.token, PHONE)).toEqual({
      phone: PHONE,
      action: count ? "recovered" : "bound",
      evictedDevices: count === 3 ? 1 : 0,
    });
    // The first device stays in use; the second is the one longest unseen.
    server.advance(10 * MINUTE);
    await server.call("GET", "/devices", { token: devices[0]?.token });
  }
  const statuses = devices.map(async ({ token }) => (await server.call("GET", "/devices", { token })).status);
  expect(await Promise.all(statuses)).toEqual([200, 401, 200, 200]);
});

test("whoever tries another number and returns with the same code is back in the first account", async () => {
  const server = await startTestServer();
  const { token } = await server.register();
  await server.signIn(token, PHONE);
  await server.signIn(token, "09351234567");
  const [code] = server.codesFor(PHONE);
  for (let count = 0; count < 2; count++)
    expect(await post(server, token, "verify", { phone: PHONE, code })).toEqual({
      phone: PHONE,
      action: "recovered",
      evictedDevices: 0,
    });
});

test("another number takes the device to an account of its own and leaves the first one whole", async () => {
  const server = await startTestServer();
  const [phone, tablet] = [await server.register(), await server.register()];
  await server.signIn(phone.token, PHONE);
  server.advance(MINUTE);
  await server.signIn(tablet.token, PHONE);
  expect(await server.signIn(tablet.token, "09351234567")).toMatchObject({ action: "bound" });
  for (const { token, deviceId } of [phone, tablet]) {
    const { devices } = (await server.call("GET", "/devices", { token })).answer;
    expect(devices.map(({ id }: { id: string }) => id)).toEqual([deviceId]);
  }
});

test("without an SMS nothing is counted: the teacher may ask again at once", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const server = await startTestServer({ smsGatewayUrl: "http://127.0.0.1:1/send?key=secret" });
  const { token } = await server.register();
  for (let count = 0; count < 7; count++)
    expect(await post(server, token, "request", { phone: PHONE })).toEqual({ code: "sms_unavailable" });
  const logged = log.mock.calls.join("\n");
  log.mockRestore();
  expect(logged).toContain("SMS gateway");
  expect(logged).not.toMatch(/secret|9121234567/);
});
