import type { PackageTopic } from "@/content/model/content-files";
import { DEFAULT_SUBJECTS } from "@/store/rules/default-subjects";
import { type PlanFile, type Remark, readPlanFile, type TextFile } from "./plan-file";

/** All topics of a grade in the order of teaching. Those without a plan are in the syllabus only. */
export interface Curriculum {
  grade: number;
  topics: PackageTopic[];
  /** With a single one the curriculum is worth nothing. */
  mistakes: Remark[];
  warnings: Remark[];
}

export function readCurriculum(grade: number, files: readonly TextFile[]): Curriculum {
  const subjects = DEFAULT_SUBJECTS.filter((subject) => subject.grade === grade);
  const inOrder = files
    .map((file) => readPlanFile(file, subjects))
    .sort((a, b) => a.section - b.section || a.name.localeCompare(b.name, "fa", { numeric: true }));
  return {
    grade,
    topics: inOrder.flatMap(topicsIn(grade)),
    mistakes: [...inOrder.flatMap(({ mistakes }) => mistakes), ...idsUsedTwice(inOrder)],
    warnings: inOrder.flatMap(({ warnings }) => warnings),
  };
}

/** Numbers each subject's topics through the whole year. */
function topicsIn(grade: number) {
  const counts = new Map<string, number>();
  return ({ subjectId, topics }: PlanFile): PackageTopic[] =>
    topics.map(({ id, hasPlan, draft }) => {
      const planOrder = counts.get(subjectId) ?? 0;
      counts.set(subjectId, planOrder + 1);
      return {
        id: `g${grade}-${id}`,
        grade,
        subjectId,
        planOrder,
        source: "package",
        isPlanAvailable: hasPlan,
        ...draft,
      };
    });
}

function idsUsedTwice(files: readonly PlanFile[]): Remark[] {
  const places = new Map<string, string>();
  return files.flatMap(({ name, topics }) =>
    topics.flatMap(({ id, idLine }) => {
      const earlier = places.get(id);
      places.set(id, earlier ?? `${name}:${idLine}`);
      if (!id || !earlier) return [];
      return [
        { file: name, line: idLine, message: `expected an id of its own, "${id}" belongs to ${earlier}` },
      ];
    }),
  );
}
