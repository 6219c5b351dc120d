import { z } from "zod";
import { toLatinDigits } from "@/store/rules/digits";
import type { Encryption } from "../encryption";
import type { StoredRow } from "../sync/rules/stored-rows";

/** A row of the teacher's own, as far as it says who the student is. */
export interface OwnStudent {
  id: string;
  /** What joins her rows of all school years. */
  personId: string;
  codeTrace: string | null;
  /** The student of a school that the row belongs to already. */
  orgStudentId: string | undefined;
}

const text = z.string().min(1).optional().catch(undefined);
/** Devices of every version have written these rows. */
const payload = z.object({
  personId: text,
  nationalCode: text,
  schoolLink: z.object({ orgStudentId: text }).optional().catch(undefined),
});

export function ownStudentsOf(rows: Iterable<StoredRow>, encryption: Encryption): OwnStudent[] {
  return [...rows].flatMap((row) => {
    const read = payload.safeParse("payload" in row ? row.payload : undefined);
    if (!read.success) return [];
    const { personId = row.id, nationalCode, schoolLink } = read.data;
    const codeTrace = traceOfCode(encryption, nationalCode);
    return { id: row.id, personId, codeTrace, orgStudentId: schoolLink?.orgStudentId };
  });
}

/** Two students have the same national code when its traces are equal. */
export function traceOfCode(encryption: Encryption, nationalCode = ""): string | null {
  const code = toLatinDigits(nationalCode).replace(/\D/g, "");
  return code ? encryption.trace(code) : null;
}
