import { expect, test } from "vitest";
import { installPhone } from "@/testing/fake-phone";
import { deliverOutputFile, removeSharedCopies } from "./deliver-output-file";
import { textFile } from "./output-file";

test("the start clears what an earlier run has shared, but no copy of this run", async () => {
  const phone = installPhone();
  phone.files.set("cache/exports/old.csv", new Uint8Array());
  await removeSharedCopies();
  expect(phone.files.size).toBe(0);

  await deliverOutputFile(textFile({ name: "list.csv", mime: "text/csv", body: "" }), "share");
  await removeSharedCopies();
  expect([...phone.files.keys()]).toEqual(["cache/exports/list.csv"]);
});
