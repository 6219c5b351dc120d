import { expect, test } from "vitest";
import { clockSkewNotice } from "./sync-texts";

const minutes = (count: number) => count * 60_000;

test.each([
  ["five minutes are forgiven", minutes(5), undefined],
  ["an unmeasured clock", null, undefined],
  ["behind the server", minutes(6), "۶ دقیقه عقب"],
  ["ahead of it", minutes(-59), "۵۹ دقیقه جلو"],
  ["a whole hour", minutes(60), "۱ ساعت عقب"],
  ["just under two days", minutes(48 * 60 - 1), "۴۸ ساعت عقب"],
  ["two days", minutes(48 * 60), "۲ روز عقب"],
])("clock notice: %s", (_, skewMs, part) => {
  const notice = clockSkewNotice(skewMs);
  if (part) expect(notice).toContain(`حدود ${part} است`);
  else expect(notice).toBeUndefined();
});
