import { expect, test } from "vitest";
import { networkOf } from "./caller-network";

test.each([
  ["192.0.2.7", "192.0.2.7"],
  ["::ffff:192.0.2.7", "192.0.2.7"],
  ["2001:db8:a:b:1:2:3:4", "2001:db8:a:b"],
  ["2001:DB8::1", "2001:db8:0:0"],
  ["::1", "0:0:0:0"],
])("%s counts as the network %s", (address, network) => {
  expect(networkOf(address)).toBe(network);
});
