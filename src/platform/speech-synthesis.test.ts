import { expect, test, vi } from "vitest";
import { installPhone } from "@/testing/fake-phone";
import { installSpeech } from "@/testing/fake-speech";
import { onVoicesChange, readAloud, readVoices, stopReading } from "./speech-synthesis";

function read(text: string) {
  const told: string[] = [];
  readAloud({
    text,
    lang: "fa-IR",
    rate: 0.95,
    voice: readVoices()[0],
    onStart: () => told.push("start"),
    onEnd: () => told.push("end"),
  });
  return told;
}

test("hands over text, language, voice and rate and tells start and end", () => {
  const speech = installSpeech("fa-IR");
  const told = read("سلام");
  expect(speech.spoken[0]).toMatchObject({
    text: "سلام",
    lang: "fa-IR",
    rate: 0.95,
    voice: { lang: "fa-IR" },
  });
  speech.spoken[0]?.onstart?.();
  speech.spoken[0]?.onend?.();
  expect(told).toEqual(["start", "end"]);
});

test("a replaced reading ends before the next starts, and its late end event ends nothing else", () => {
  const speech = installSpeech("fa-IR");
  const first = read("یک");
  speech.spoken[0]?.onstart?.();
  const second = read("دو");
  expect(speech.cancel).toHaveBeenCalled();
  expect(first).toEqual(["start", "end"]);
  speech.spoken[1]?.onstart?.();
  speech.spoken[0]?.onend?.();
  expect([first, second]).toEqual([["start", "end"], ["start"]]);
  stopReading();
  speech.spoken[1]?.onerror?.();
  expect(second).toEqual(["start", "end"]);
});

test("voices that arrive late are told, until the removal", () => {
  const speech = installSpeech();
  const heard = vi.fn();
  const stop = onVoicesChange(heard);
  speech.setVoices("en-US", "fa-IR");
  expect(readVoices()).toHaveLength(2);
  stop();
  speech.setVoices();
  expect(heard).toHaveBeenCalledOnce();
});

test("the phone shell offers no voices and reads nothing", () => {
  const speech = installSpeech("fa-IR");
  installPhone();
  expect(readVoices()).toEqual([]);
  read("سلام");
  expect(speech.spoken).toEqual([]);
});
