import { type PhonePath, phoneFiles } from "@/platform/files";
import { isPhoneShell, openShareSheet } from "@/platform/native";
import { isShareCancelled } from "@/platform/share";
import { downloadFile } from "./download-file";
import type { OutputFile } from "./output-file";
import { OUTPUT_DIR_HINT } from "./output-messages";

export type OutputMode = "save" | "share";

export type OutputDeliveryResult = "saved" | "shared" | "cancelled" | "downloaded" | "error";

export interface OutputDelivery {
  result: OutputDeliveryResult;
  /** Where a saved file really went, as the teacher is told; empty for every other result. */
  location: string;
}

/** What a delivery needs of the device. */
export interface OutputPlatform {
  isPhoneShell: () => boolean;
  files: Pick<typeof phoneFiles, "write" | "address" | "remove" | "exists">;
  share: typeof openShareSheet;
  download: (file: OutputFile) => void;
}

const DEVICE: OutputPlatform = {
  isPhoneShell,
  files: phoneFiles,
  share: openShareSheet,
  download: downloadFile,
};

interface DeliveryOptions extends Partial<OutputPlatform> {
  /** A saved file takes the next free name, "name-2.pdf", instead of the place of an earlier one. */
  keepEarlier?: boolean;
  /** The heading of the share sheet. */
  dialogTitle?: string;
}

/** Never rejects. A browser knows only downloads, so there both modes are the same. */
export async function deliverOutputFile(
  file: OutputFile,
  mode: OutputMode,
  { keepEarlier = false, dialogTitle = "فرستادن خروجی", ...platform }: DeliveryOptions = {},
): Promise<OutputDelivery> {
  const device = { ...DEVICE, ...platform };
  const named = { ...file, name: plainFileName(file.name) };
  try {
    if (device.isPhoneShell())
      return await (mode === "save" ? save(named, keepEarlier, device) : share(named, dialogTitle, device));
    device.download(named);
    return { result: "downloaded", location: "" };
  } catch {
    return { result: "error", location: "" };
  }
}

/**
 * Names are made from what teachers type: no character of theirs may lead into another folder or be refused by a phone,
 * and a full stop at their end doesn't cost the file its ending.
 */
function plainFileName(name: string): string {
  return name.replace(/\.+(?=\.[^.]+$)/, "").replace(/(?:[\\/:*?"<>|\p{Cc}]|\.{2,})+/gu, "-");
}

async function save(file: OutputFile, keepEarlier: boolean, device: OutputPlatform): Promise<OutputDelivery> {
  const putInto = async (folder: "documents" | "cache") => {
    const name = keepEarlier ? await freeName(file.name, folder, device) : file.name;
    await put(file, { folder, path: `Dorvik/${name}` }, device);
  };
  try {
    await putInto("documents");
    return { result: "saved", location: OUTPUT_DIR_HINT };
  } catch {
    await putInto("cache");
    return { result: "saved", location: "cache" };
  }
}

async function freeName(
  name: string,
  folder: PhonePath["folder"],
  { files }: OutputPlatform,
): Promise<string> {
  const [, stem = name, ending = ""] = /^(.+?)(\.[^.]+)?$/.exec(name) ?? [];
  let free = name;
  for (let number = 2; await files.exists({ folder, path: `Dorvik/${free}` }); number++)
    free = `${stem}-${number}${ending}`;
  return free;
}

const SHARED_COPIES: PhonePath = { folder: "cache", path: "exports" };

/** Copies that another application took over: a mail program reads its attachment only when it sends. */
const handedOver = new Set<string>();
let hasShared = false;

async function share(file: OutputFile, dialogTitle: string, device: OutputPlatform): Promise<OutputDelivery> {
  hasShared = true;
  const copy: PhonePath = { folder: "cache", path: `${SHARED_COPIES.path}/${file.name}` };
  const remove = (path: string) => device.files.remove({ ...copy, path }).catch(() => undefined);
  await Promise.all([...handedOver].map(remove));
  handedOver.clear();

  const address = await put(file, copy, device);
  try {
    await device.share({ title: file.name, files: [address], dialogTitle });
    handedOver.add(copy.path);
    return { result: "shared", location: "" };
  } catch (error) {
    await remove(copy.path);
    return { result: isShareCancelled(error) ? "cancelled" : "error", location: "" };
  }
}

async function put(file: OutputFile, at: PhonePath, { files }: OutputPlatform): Promise<string> {
  await files.write(at, "body" in file ? { text: file.body } : { base64: file.base64 });
  return files.address(at);
}

/** Part of the start: what an earlier run has handed over can go. A share of this run may have come first. */
export async function removeSharedCopies(): Promise<void> {
  if (isPhoneShell() && !hasShared) await phoneFiles.removeFolder(SHARED_COPIES).catch(() => undefined);
}
