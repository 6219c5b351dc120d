import type { SpeechRecognitionPlugin } from "@capacitor-community/speech-recognition";

type Dictation = Pick<
  SpeechRecognitionPlugin,
  "available" | "checkPermissions" | "requestPermissions" | "start" | "stop"
>;

const load = () => import("./plugins");

/** Works in the phone shell. In a browser the plugin's own web side answers, which so far refuses every call. */
export const SpeechRecognition: Dictation = {
  available: async () => (await load()).SpeechRecognition.available(),
  checkPermissions: async () => (await load()).SpeechRecognition.checkPermissions(),
  requestPermissions: async () => (await load()).SpeechRecognition.requestPermissions(),
  start: async (options) => (await load()).SpeechRecognition.start(options),
  stop: async () => (await load()).SpeechRecognition.stop(),
};
