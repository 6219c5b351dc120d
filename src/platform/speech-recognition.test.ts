import { expect, test } from "vitest";
import { SpeechRecognition } from "./speech-recognition";

test("in a browser the plugin's own web side answers", async () => {
  await expect(SpeechRecognition.available()).rejects.toThrow("Method not implemented on web.");
});
