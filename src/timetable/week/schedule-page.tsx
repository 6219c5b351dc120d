import { useState } from "react";
import { useActiveClassroom } from "@/shell/classroom/use-active-classroom";
import { PageHeader } from "@/shell/controls/page-header";
import { currentClassroomsOf } from "@/store/rules/classrooms";
import { isSecondaryGrade } from "@/store/rules/grades";
import { shouldShowTeacherWeek } from "@/timetable/model/teacher-week";
import { ClassScheduleView } from "./class-schedule-view";
import { ScheduleCalendarSection } from "./schedule-calendar-section";
import { ScheduleScopeTabs, useScopeChoice } from "./schedule-scope-tabs";
import { TeacherWeekView } from "./teacher-week-view";

/** The week of the active classroom and, for whoever teaches several, that of all of them together. */
export function SchedulePage() {
  const { classrooms, isHydrated } = useActiveClassroom();
  const choice = useScopeChoice();
  const [choiceAtOpening] = useState(choice);
  const teachesSecondary = currentClassroomsOf(classrooms).some(({ grade }) => isSecondaryGrade(grade));
  const hasTabs = shouldShowTeacherWeek(classrooms);
  const scope = hasTabs ? (choice.scope ?? (teachesSecondary ? "all" : "class")) : "class";
  return (
    <div className="page">
      <PageHeader title="برنامه" />
      {hasTabs && <ScheduleScopeTabs value={scope} />}
      {isHydrated && scope === "class" && <ClassScheduleView />}
      {isHydrated && scope === "all" && (
        <>
          {/* Whoever has just pressed a tab wants to keep it in sight. */}
          <TeacherWeekView startsAtToday={choice === choiceAtOpening} />
          <ScheduleCalendarSection />
        </>
      )}
    </div>
  );
}
