import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { installPhone } from "@/testing/fake-phone";
import { installSpeech } from "@/testing/fake-speech";
import { render } from "@/testing/render";
import { useSpeech } from "./use-speech";

const LONG = "امروز علی و رضا کتاب تازه‌ای خواندند";

function Notes() {
  const { canSpeak, isSpeaking, speakingId, speak, stop } = useSpeech();
  return (
    <>
      <output>{canSpeak ? `${isSpeaking} ${speakingId}` : "mute"}</output>
      <button type="button" onClick={() => speak("سلام", "first")}>
        first
      </button>
      <button type="button" onClick={() => speak(LONG)}>
        second
      </button>
      <button type="button" onClick={() => speak("  ")}>
        blank
      </button>
      <button type="button" onClick={stop}>
        stop
      </button>
    </>
  );
}

const state = (text: string) => expect.element(page.getByRole("status")).toHaveTextContent(text);
const press = (name: string) => page.getByRole("button", { name }).click();

test("reading is offered once a Persian voice has come", async () => {
  const speech = installSpeech("en-US");
  render(<Notes />);
  await state("mute");
  speech.setVoices("en-US", "FA-ir");
  await state("false null");
});

test("the phone shell offers no reading", async () => {
  installSpeech("fa-IR");
  installPhone();
  render(<Notes />);
  await state("mute");
});

test("a second note takes the place of the first, and the screen takes its reading along", async () => {
  const speech = installSpeech("en-US", "fa-IR");
  const { rerender } = render(<Notes />);
  await press("first");
  speech.spoken[0]?.onstart?.();
  await state("true first");
  await press("blank");
  await state("true first");

  await press("second");
  speech.spoken[1]?.onstart?.();
  speech.spoken[0]?.onend?.();
  await state(`true ${LONG.slice(0, 24)}`);
  expect(speech.spoken[1]).toMatchObject({ text: LONG, lang: "fa-IR", rate: 0.95, voice: { lang: "fa-IR" } });
  await press("stop");
  await state("false null");

  speech.cancel.mockClear();
  rerender(null);
  expect(speech.cancel).toHaveBeenCalled();
});
