import type { Table } from "dexie";
import type { ContentPackage } from "@/store/core/records";

export function packageId(grade: number, section: number): string {
  return `g${grade}-s${section}`;
}

/** Where the section is installed, it counts as older than what the server has, and is offered again. */
export async function outdatePackage(
  packages: Table<ContentPackage, string>,
  { grade, section }: Pick<ContentPackage, "grade" | "section">,
): Promise<void> {
  await packages
    .where("id")
    .equals(packageId(grade, section))
    .modify((installed) => {
      installed.version = Math.max(0, installed.version - 1);
    });
}
