import { TriangleAlert } from "lucide-react";
import { useEffect, useState } from "react";
import { isArchivedClassroom } from "@/shell/classroom/active-classroom";
import { ClassroomSchoolBadge } from "@/shell/classroom/classroom-school-badge";
import { useActiveClassroom } from "@/shell/classroom/use-active-classroom";
import { Button } from "@/shell/controls/button";
import { useLaterView } from "@/shell/use-later-view";
import type { Classroom } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { classroomSchoolLinkOf, isSchoolLinkActive } from "@/store/rules/school-link";
import type { LinkedClassroomSheetName } from "./linked-classroom-sheet";
import { countSchoolDuplicates } from "./repair/school-duplicates";
import { ShareSummary } from "./share/share-summary";

const loadSheet = () => import("./linked-classroom-sheet").then((module) => module.LinkedClassroomSheet);

/** The classrooms that came from a school, also those whose link was cut. */
export function SchoolLinkedClassroomsList() {
  const { classrooms } = useActiveClassroom();
  const linked = classrooms.filter((classroom) => classroomSchoolLinkOf(classroom));
  // The students of an archived classroom stay as they are.
  const repairable = linked.filter((classroom) => isActive(classroom) && !isArchivedClassroom(classroom));
  const [opened, setOpened] = useState<{ name: LinkedClassroomSheetName; classroom: Classroom }>();
  const [repairs, setRepairs] = useState(0);
  const duplicates = useDuplicateCounts(repairable.map(({ id }) => id).join(" "), repairs);

  const LinkedClassroomSheet = useLaterView(loadSheet, opened !== undefined);

  if (!linked.length) return null;
  return (
    <section className="grid grid-cols-1 gap-2">
      <h3 className="px-1 text-muted-foreground text-sm">کلاس‌های از طرف مدرسه</h3>
      {linked.map((classroom) => (
        <LinkedClassroomCard
          key={classroom.id}
          classroom={classroom}
          duplicates={duplicates.get(classroom.id) ?? 0}
          onOpen={(name) => setOpened({ name, classroom })}
        />
      ))}
      {LinkedClassroomSheet && opened && (
        <LinkedClassroomSheet
          {...opened}
          onClose={() => {
            setOpened(undefined);
            if (opened.name === "repair") setRepairs(repairs + 1);
          }}
        />
      )}
    </section>
  );
}

const isActive = (classroom: Classroom) => isSchoolLinkActive(classroomSchoolLinkOf(classroom));

interface LinkedClassroomCardProps {
  classroom: Classroom;
  /** Students who stand twice in the class. */
  duplicates: number;
  onOpen: (sheet: LinkedClassroomSheetName) => void;
}

function LinkedClassroomCard({ classroom, duplicates, onOpen }: LinkedClassroomCardProps) {
  const link = classroomSchoolLinkOf(classroom);
  return (
    <div className="card wrap-anywhere grid grid-cols-1 justify-items-start gap-2 p-4">
      <h4 className="font-semibold">{classroom.name}</h4>
      <ClassroomSchoolBadge classroom={classroom} />
      {link && isActive(classroom) && (
        <>
          <ShareSummary linkId={link.linkId} />
          {duplicates > 0 && (
            <p className="flex items-start gap-1.5 font-medium text-sm text-warning-foreground">
              <TriangleAlert aria-hidden className="mt-0.5 size-4 flex-none" />
              {`${toPersianDigits(duplicates)} دانش‌آموز دو بار در کلاس است`}
            </p>
          )}
          <div className="mt-1 grid w-full gap-2">
            {duplicates > 0 && (
              <Button variant="quiet" onClick={() => onOpen("repair")}>
                ترمیم تطبیق
              </Button>
            )}
            <Button variant="quiet" onClick={() => onOpen("share")}>
              اجازه‌ها
            </Button>
            <Button variant="secondary" onClick={() => onOpen("leave")}>
              قطع پیوند
            </Button>
          </div>
        </>
      )}
    </div>
  );
}

/** By classroom; one that isn't counted yet is missing. Every repair asks for new counts. */
function useDuplicateCounts(classroomIds: string, repairs: number): ReadonlyMap<string, number> {
  const [counts, setCounts] = useState<ReadonlyMap<string, number>>(new Map());
  // biome-ignore lint/correctness/useExhaustiveDependencies: a repair changes what is counted
  useEffect(() => {
    let isCurrent = true;
    async function count() {
      const ids = classroomIds.split(" ").filter(Boolean);
      const found = await Promise.all(ids.map(async (id) => [id, await countSchoolDuplicates(id)] as const));
      if (isCurrent) setCounts(new Map(found));
    }
    // A hint that can't be had is left out.
    count().catch(() => undefined);
    return () => {
      isCurrent = false;
    };
  }, [classroomIds, repairs]);
  return counts;
}
