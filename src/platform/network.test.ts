import { expect, test } from "vitest";
import { setOnline } from "@/testing/fake-browser";
import { installPhone } from "@/testing/fake-phone";
import { until } from "@/testing/until";
import { isOnline, onOnlineChange, readOnline } from "./network";

test("in a browser each change is told once, until the removal", async () => {
  setOnline(true);
  const told: boolean[] = [];
  const stop = onOnlineChange((online) => told.push(online));
  setOnline(true);
  setOnline(false);
  expect([isOnline(), await readOnline()]).toEqual([false, false]);
  setOnline(true);
  stop();
  setOnline(false);
  expect(told).toEqual([false, true]);
});

test("in the phone shell the phone's word counts, not the browser's", async () => {
  setOnline(true);
  const phone = installPhone();
  phone.plugins.Network.getStatus.mockResolvedValue({ connected: false, connectionType: "none" });
  expect(await readOnline()).toBe(false);
  const told: boolean[] = [];
  const stop = onOnlineChange((online) => told.push(online));
  await expect.poll(() => told).toEqual([false]);
  expect(isOnline()).toBe(false);
  await phone.tell("networkStatusChange", { connected: true });
  expect(told).toEqual([false, true]);
  stop();
  await expect.poll(() => phone.isHeard("networkStatusChange")).toBe(false);
});

test("a first answer that comes after a change is not taken for news", async () => {
  setOnline(true);
  const phone = installPhone();
  let answer: (status: { connected: boolean; connectionType: "wifi" }) => void = () => {};
  phone.plugins.Network.getStatus.mockReturnValue(new Promise((resolve) => (answer = resolve)));
  const told: boolean[] = [];
  const stop = onOnlineChange((online) => told.push(online));
  await phone.tell("networkStatusChange", { connected: false });
  await until(() => expect(phone.plugins.Network.getStatus).toHaveBeenCalled());
  answer({ connected: true, connectionType: "wifi" });
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(told).toEqual([false]);
  stop();
});

test("a phone that doesn't answer leaves the browser's word", async () => {
  setOnline(false);
  const phone = installPhone();
  phone.plugins.Network.getStatus.mockRejectedValue(new Error("no plugin"));
  expect(await readOnline()).toBe(false);
});
