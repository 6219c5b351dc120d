import { expect, test } from "vitest";
import { phoneAddress } from "./phone-address";

test.each([
  ["09121234567", "tel:09121234567"],
  ["۰۹۱۲ ۱۲۳ ۴۵۶۷", "tel:09121234567"],
  ["\u202a+98 (912) 123-45.67\u202c", "tel:+989121234567"],
  ["0912–1234567", "tel:09121234567"],
  ["ندارد", undefined],
  ["09121234567 / 09351234567", undefined],
  ["*21*09121234567#", undefined],
  ["+", undefined],
])("%s", (phone, address) => {
  expect(phoneAddress(phone)).toBe(address);
});
