import { expect, test } from "vitest";
import { mediaBaseUrl, webMediaKey } from "./cache-names";

test.each([
  ["the server's own pages", undefined, "http://localhost:3000/home", "http://localhost:3001"],
  ["pages from a number in the school's network", "", "http://192.168.1.7:8080/", "http://192.168.1.7:8081"],
  ["pages behind a reverse proxy", undefined, "https://example.org/home", ""],
  [
    "a media host with a name of its own",
    "https://media.example.org/",
    "https://example.org/",
    "https://media.example.org",
  ],
])("%s look for the media at the right place", (_, setting, page, expected) => {
  expect(mediaBaseUrl(setting, new URL(page))).toBe(expected);
});

test.each([
  ["https://media.example/assets/grade-4/1.mp4?token=x", "/assets/grade-4/1.mp4"],
  ["https://media.example/content/a.json", "/content/a.json"],
  ["https://media.example/other/assets/a.json", undefined],
  ["not an address", undefined],
])("the media file %s is kept as %s", (url, key) => {
  expect(webMediaKey(url)).toBe(key);
});
