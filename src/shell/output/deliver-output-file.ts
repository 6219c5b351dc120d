import type { OutputFile } from "./output-file";

export type OutputMode = "save" | "share";

export type OutputDeliveryResult = "saved" | "shared" | "cancelled" | "downloaded" | "error";

export interface OutputDelivery {
  result: OutputDeliveryResult;
  /** Where a saved file really went, as the teacher is told; empty for every other result. */
  location: string;
}

/** Never rejects. No file leaves the system yet: every delivery answers "error". */
export async function deliverOutputFile(_file: OutputFile, _mode: OutputMode): Promise<OutputDelivery> {
  return { result: "error", location: "" };
}
