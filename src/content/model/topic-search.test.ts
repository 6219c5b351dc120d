import { expect, test } from "vitest";
import { normalizeTopicSearch } from "./topic-search";

test("a topic is found with an Arabic keyboard and without the zero-width non-joiner", () => {
  const found = "كسر هاي  مساوى 2";
  expect(normalizeTopicSearch(" کسر\u200cهای مساوی ۲ ")).toBe(normalizeTopicSearch(found));
});
