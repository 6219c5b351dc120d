import { expect, test } from "vitest";
import { catchDownloads } from "@/testing/downloads";
import { installPhone } from "@/testing/fake-phone";
import { deliverOutputFile, type OutputMode } from "./deliver-output-file";
import { binaryFile, textFile } from "./output-file";
import { saveResultMessage } from "./output-messages";

const list = textFile({ name: "list.csv", mime: "text/csv", body: "\uFEFFنام,نمره\r\n" });
const scan = binaryFile({ name: "scan.pdf", mime: "application/pdf", base64: btoa("\x00\xff%PDF") });

test("a phone keeps a saved file in the documents folder, in place of an older one of its name", async () => {
  const phone = installPhone();
  await deliverOutputFile({ ...list, body: "old" }, "save");
  const { result, location } = await deliverOutputFile(list, "save");
  expect(saveResultMessage(result, location)).toBe("ذخیره شد در Documents/Dorvik");
  expect(phone.readText("documents/Dorvik/list.csv")).toBe(list.body);
  expect(phone.files.size).toBe(1);
});

test("a file that shall keep earlier ones takes the next free name", async () => {
  const phone = installPhone();
  for (const body of ["one", "two", "three"])
    await deliverOutputFile({ ...list, body }, "save", { keepEarlier: true });
  expect(phone.readText("documents/Dorvik/list.csv")).toBe("one");
  expect(phone.readText("documents/Dorvik/list-2.csv")).toBe("two");
  expect(phone.readText("documents/Dorvik/list-3.csv")).toBe("three");
});

test("a phone that closes its documents folder keeps the file elsewhere, and the teacher reads where", async () => {
  const phone = installPhone();
  phone.plugins.Filesystem.writeFile.mockRejectedValueOnce(new Error("Permission denied"));
  const { result, location } = await deliverOutputFile(scan, "save");
  expect(saveResultMessage(result, location)).toBe("ذخیره شد در cache");
  expect(phone.files.get("cache/Dorvik/scan.pdf")).toEqual(Uint8Array.of(0, 255, 37, 80, 68, 70));

  phone.plugins.Filesystem.writeFile.mockRejectedValue(new Error("No space left"));
  expect(await deliverOutputFile(scan, "save")).toEqual({ result: "error", location: "" });
});

test("a shared copy outlives its sheet, for a mail program reads it only when it sends", async () => {
  const phone = installPhone();
  expect(await deliverOutputFile(list, "share")).toEqual({ result: "shared", location: "" });
  expect(phone.plugins.Share.share).toHaveBeenCalledWith({
    title: "list.csv",
    files: ["file:///phone/cache/exports/list.csv"],
    dialogTitle: "فرستادن خروجی",
  });
  expect([...phone.files.keys()]).toEqual(["cache/exports/list.csv"]);

  await deliverOutputFile(scan, "share");
  expect([...phone.files.keys()]).toEqual(["cache/exports/scan.pdf"]);
});

test.each([
  ["closed without a choice", "Share canceled", "cancelled"],
  ["failed", "Can't share while sharing is in progress", "error"],
])("a share that is %s leaves no copy behind", async (_, message, result) => {
  const phone = installPhone();
  phone.plugins.Share.share.mockRejectedValue(new Error(message));
  expect(await deliverOutputFile(list, "share")).toEqual({ result, location: "" });
  expect(phone.files.size).toBe(0);
});

test.each([
  ["../../databases/a.db", "-databases-a.db"],
  ["کلاس ۷/۲ «الف».pdf", "کلاس ۷-۲ «الف».pdf"],
  ["..", "-"],
  ["جمع و تفریق..html", "جمع و تفریق.html"],
])("the name %s leads into no other folder", async (name, stored) => {
  const phone = installPhone();
  await deliverOutputFile({ ...scan, name }, "save");
  expect([...phone.files.keys()]).toEqual([`documents/Dorvik/${stored}`]);
});

test.each<OutputMode>(["save", "share"])("a browser downloads the exact bytes: %s", async (mode) => {
  const downloads = catchDownloads();
  expect(await deliverOutputFile(list, mode)).toEqual({ result: "downloaded", location: "" });
  expect(await deliverOutputFile(scan, mode)).toEqual({ result: "downloaded", location: "" });
  expect(downloads.map(({ name }) => name)).toEqual(["list.csv", "scan.pdf"]);
  const [text, binary] = await Promise.all(downloads.map(({ content }) => content));
  expect(text).toEqual({ type: "text/csv;charset=utf-8", bytes: new TextEncoder().encode(list.body) });
  expect(binary).toEqual({ type: "application/pdf", bytes: Uint8Array.of(0, 255, 37, 80, 68, 70) });
  expect(document.querySelector("a[download]")).toBeNull();
});
