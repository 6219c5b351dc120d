import { expect, onTestFinished, test } from "vitest";
import { replaceProperty } from "@/testing/fake-browser";
import { tabChannel } from "./broadcast";

test("a message reaches the other tabs and not the one that sends it", async () => {
  const otherTab = new BroadcastChannel("device");
  onTestFinished(() => otherTab.close());
  const here: unknown[] = [];
  const there: unknown[] = [];
  otherTab.onmessage = ({ data }) => there.push(data);
  const stop = tabChannel("device").listen((message) => here.push(message));

  tabChannel("device").post({ type: "wiped" });
  await expect.poll(() => there).toEqual([{ type: "wiped" }]);
  otherTab.postMessage({ type: "hello" });
  await expect.poll(() => here).toEqual([{ type: "hello" }]);
  stop();
});

test("a browser without channels sends and hears nothing, without a failure", () => {
  replaceProperty(window, "BroadcastChannel", () => undefined);
  const channel = tabChannel("none");
  channel.listen(() => {})();
  channel.post({ type: "wiped" });
});
