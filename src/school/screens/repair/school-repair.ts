import { currentTime } from "@/platform/clock";
import { refreshActiveClassroomStore } from "@/shell/classroom/active-classroom";
import { db } from "@/store/core/db";
import type { Classroom, ClassroomSchoolLink, Student } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import {
  HISTORY_TABLES,
  type HistoryConflict,
  type HistoryCounts,
} from "@/store/repositories/student-history";
import {
  schoolFileOf,
  studentSchoolLinkOf,
  withSchoolFile,
  withStudentSchoolLink,
} from "@/store/rules/school-link";
import { identityPatchFor } from "@/store/rules/school-merge";
import { fullNameOf, normalizeStudentName } from "@/store/rules/student-names";
import { preReplaceFileName } from "@/sync/backup/save-before-replace";
import { sendRelinks } from "../../link/relinks";
import type { StudentPair } from "../../link/school-offer-api";
import type { IdentityAnswers } from "../../link/store-merged-classroom";
import { findSchoolDuplicates, pairSchoolDuplicates, type RepairRow } from "./school-duplicates";

export interface RepairPreviewRow extends RepairRow {
  duplicate: Student;
  orgStudentId: string;
  history: HistoryCounts;
  historyTotal: number;
}

export interface RepairPreview {
  classroom: Classroom;
  link: ClassroomSchoolLink;
  /** In the order of the class list. */
  rows: RepairPreviewRow[];
  olds: Student[];
  /** Good for one repair. */
  token: string;
}

export interface RepairPair {
  duplicateId: string;
  oldId: string;
}

interface KeptDuplicate {
  duplicateId: string;
  name: string;
  conflicts: HistoryConflict[];
}

export interface RepairReport {
  linked: number;
  /** Records that went over to the teacher's own rows. */
  moved: number;
  removed: number;
  kept: KeptDuplicate[];
  server: "sent" | "pending" | "error";
}

export class RepairNotPreviewed extends Error {
  override readonly name = "RepairNotPreviewed";

  constructor(reason: "نقشه" | "پشتیبان" | "جفت بیرون از پیش‌نمایش") {
    super(`ترمیم بی پیش‌نمایش یا بی پشتیبان نوشته نمی‌شود (${reason})`);
  }
}

const issuedTokens = new Set<string>();

export async function previewSchoolRepair(classroomId: string): Promise<RepairPreview | null> {
  const found = await findSchoolDuplicates(classroomId);
  if (!found) return null;
  const { classroom, link, duplicates, olds } = found;
  const paired = pairSchoolDuplicates(duplicates, olds);
  const histories = await repositories.studentHistory.countsOfEach(
    classroomId,
    duplicates.map(({ id }) => id),
  );
  const rows = duplicates.flatMap((duplicate, index): RepairPreviewRow[] => {
    const row = paired[index];
    const history = histories.get(duplicate.id);
    if (!row || !history) return [];
    const historyTotal = Object.values(history).reduce((sum, count) => sum + count, 0);
    const orgStudentId = studentSchoolLinkOf(duplicate)?.orgStudentId ?? duplicate.id;
    return [{ ...row, duplicate, orgStudentId, history, historyTotal }];
  });
  const token = `${classroomId}:${currentTime().getTime()}:${Math.random().toString(36).slice(2)}`;
  issuedTokens.add(token);
  return { classroom, link, rows, olds, token };
}

/** Each pair is stored whole or not at all; when one fails, those before it stay. */
export async function applySchoolRepair(
  preview: RepairPreview,
  pairs: readonly RepairPair[],
  answers: IdentityAnswers,
  backup: { ok: boolean; name?: string },
): Promise<RepairReport> {
  const { token, rows, olds, link } = preview;
  if (!issuedTokens.has(token)) throw new RepairNotPreviewed("نقشه");
  if (!backup.ok) throw new RepairNotPreviewed("پشتیبان");
  const duplicateIds = new Set(rows.map((row) => row.duplicateId));
  const oldIds = new Set(olds.map(({ id }) => id));
  if (pairs.some(({ duplicateId, oldId }) => !duplicateIds.has(duplicateId) || !oldIds.has(oldId))) {
    throw new RepairNotPreviewed("جفت بیرون از پیش‌نمایش");
  }
  issuedTokens.delete(token);

  const report: RepairReport = { linked: 0, moved: 0, removed: 0, kept: [], server: "sent" };
  const relinks: StudentPair[] = [];
  for (const pair of pairs) {
    const joined = await joinPair(pair, answers);
    if (!joined) continue;
    report.linked++;
    report.moved += joined.moved;
    if (joined.kept) report.kept.push(joined.kept);
    else report.removed++;
    relinks.push({ orgStudentId: joined.orgStudentId, studentRecordId: pair.oldId });
  }
  await refreshActiveClassroomStore();
  const outcome = await sendRelinks(link.linkId, relinks, { againAfterPush: true });
  return { ...report, server: typeof outcome === "string" ? outcome : "error" };
}

/** The backup of the repair. */
export function schoolRepairBackupFileName(time = currentTime()): string {
  return preReplaceFileName(time).replace("before-account-data", "before-school-repair");
}

interface JoinedPair {
  orgStudentId: string;
  moved: number;
  /** Undefined once the duplicate is gone. */
  kept: KeptDuplicate | undefined;
}

/** Undefined when either row has gone since the preview. */
function joinPair(
  { duplicateId, oldId }: RepairPair,
  answers: IdentityAnswers,
): Promise<JoinedPair | undefined> {
  const { student, studentHistory } = repositories;
  return db.transaction("rw", [db.students, ...HISTORY_TABLES], async () => {
    const duplicate = await student.getById(duplicateId);
    const link = studentSchoolLinkOf(duplicate);
    if (!duplicate || !link) return undefined;
    const choices = { name: "mine", nationalCode: "mine", ...answers.get(duplicateId) } as const;
    const own = await student.writeSchoolFields(oldId, (copy) => {
      const { patch, fromSchool } = identityPatchFor(copy, duplicate, normalizeStudentName, choices);
      const { organizationId, orgStudentId, departed, schoolContact } = link;
      const linked = withStudentSchoolLink(
        { ...copy, ...patch },
        {
          organizationId,
          orgStudentId,
          ...(fromSchool.length && { fromSchool }),
          ...(departed && { departed }),
          ...(schoolContact && { schoolContact }),
        },
      );
      const file = schoolFileOf(duplicate);
      return file ? withSchoolFile(linked, file) : linked;
    });
    if (!own) return undefined;
    // What stands on the duplicate alone would go with it, and so would the way to her other school years.
    const { parentPhoneOwner } = own.parentPhone ? own : duplicate;
    const { personId } = own.personId === own.id && duplicate.personId !== duplicate.id ? duplicate : own;
    // Old files have null or an empty text where nothing stands.
    const filled = Object.entries(own).filter(([, value]) => value !== null && value !== "");
    await student.update({ ...duplicate, ...Object.fromEntries(filled), parentPhoneOwner, personId });
    await student.writeSchoolFields(duplicateId, ({ schoolLink, schoolFile, ...copy }) => copy);
    const { moved, conflicts, remaining } = await studentHistory.move(duplicateId, oldId);
    if (!remaining) await student.delete(duplicateId);
    return {
      orgStudentId: link.orgStudentId,
      moved: Object.values(moved).reduce((sum, count) => sum + count, 0),
      kept: remaining ? { duplicateId, name: fullNameOf(duplicate), conflicts } : undefined,
    };
  });
}
