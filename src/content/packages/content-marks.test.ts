import { expect, test, vi } from "vitest";
import {
  forgetSectionVersionNotified,
  markSectionVersionNotified,
  onSeenChanged,
  readSeen,
} from "./content-marks";

test("an offered section is remembered until another device undoes its edits", () => {
  localStorage.setItem("app_content_update_seen_v1", "[broken");
  expect(readSeen()).toEqual({});
  const hear = vi.fn();
  const stop = onSeenChanged(hear);
  markSectionVersionNotified(7, 2, 5);
  expect(readSeen()).toEqual({ "7:2": 5 });
  expect(hear).toHaveBeenCalledExactlyOnceWith({ grade: 7, sections: [2] });
  forgetSectionVersionNotified(7, 2);
  expect(readSeen()).toEqual({});
  expect(hear).toHaveBeenCalledOnce();
  stop();
});
