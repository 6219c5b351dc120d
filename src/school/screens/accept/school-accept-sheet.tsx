import { useMemo, useState } from "react";
import { useActiveClassroom } from "@/shell/classroom/use-active-classroom";
import { Button } from "@/shell/controls/button";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { useWrite } from "@/shell/use-write";
import type { Classroom, Student } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import type { SchoolSchedule } from "@/store/rules/school-schedule";
import {
  type AcceptDone,
  type AcceptOutcome,
  type AcceptQuestions,
  acceptAsMerge,
  acceptAsNewClass,
  declineOffer,
  finishMerge,
  personsForAccept,
} from "../../link/accept-offer";
import { type MatchPlan, mergeCandidates, pairsFrom, planMatch } from "../../link/match-students";
import type { KnownPerson } from "../../link/pending-accept";
import { DEFAULT_ACCEPT_MODE } from "../../link/schedule-plan";
import type { SchoolOffer } from "../../link/school-answers";
import { runSchoolChanges } from "../../link/school-changes";
import { schoolOfferApi } from "../../link/school-offer-api";
import { schoolOffersStore } from "../../link/school-offers";
import { AcceptSchedulePanel } from "../schedule/accept-schedule-panel";
import { HALF_DONE, SchoolRefusal } from "../school-refusal";
import { AcceptDoneStep, Success } from "./accept-done-step";
import { IdentityQuestionsStep } from "./identity-questions-step";
import { MatchStudentsStep } from "./match-students-step";
import { type AcceptChoice, OfferOverviewStep } from "./offer-overview-step";
import { PickClassroomStep } from "./pick-classroom-step";
import { useOfferDetail } from "./use-offer-detail";

interface SchoolAcceptSheetProps {
  offer: SchoolOffer;
  resumeWith?: AcceptQuestions | undefined;
  onClose: () => void;
}

interface MatchStep {
  name: "match";
  classroom: Classroom;
  mine: Student[];
  plan: MatchPlan;
  schedule: SchoolSchedule | undefined;
}

type Step =
  | { name: "overview" | "pick" | "elsewhere" }
  | MatchStep
  | { name: "questions"; asked: AcceptQuestions }
  | { name: "done"; outcome: AcceptDone };

const explain = (failure: unknown) => (failure instanceof SchoolRefusal ? failure.message : HALF_DONE);

/** The sheet scrolls, and would open a step where the one before was left. */
const beginAtTop = (block: HTMLElement | null) => block?.parentElement?.scrollTo(0, 0);

/** Leads the teacher through accepting a classroom of a school. Closed, what runs goes on to its end. */
export function SchoolAcceptSheet({ offer, resumeWith, onClose }: SchoolAcceptSheetProps) {
  const [step, setStep] = useState<Step>(
    resumeWith ? { name: "questions", asked: resumeWith } : { name: "overview" },
  );
  const [chosen, setChosen] = useState<AcceptChoice>("new");
  const [archives, setArchives] = useState(true);
  const [scheduleMode, setScheduleMode] = useState(DEFAULT_ACCEPT_MODE);
  const { classrooms } = useActiveClassroom();
  const { detail, relations, subjects, isLoading, ask } = useOfferDetail(offer);
  const { isBusy, error, run } = useWrite();
  const provisional = useMemo(() => provisionalClassroom(offer), [offer]);

  const { successor, predecessor } = relations;
  const choice = successor ? "merge" : chosen;
  const knownPersons = detail?.knownPersons ?? [];
  const archiveClassroomId = archives ? predecessor?.id : undefined;

  function accept(action: () => Promise<AcceptOutcome | undefined>) {
    return run(async () => {
      const outcome = await action();
      if (!outcome) return;
      if (outcome.kind === "error") throw new SchoolRefusal(outcome.error);
      await schoolOffersStore.refresh(true);
      if (outcome.kind === "questions") setStep({ name: "questions", asked: outcome });
      else if (outcome.kind === "elsewhere") setStep({ name: "elsewhere" });
      else {
        void runSchoolChanges({ force: true });
        setStep({ name: "done", outcome });
      }
    }, explain);
  }

  /** Accepted unseen, the class would be cut off from last year's. Where she has nothing to look at, the same press goes on. */
  function askFirst() {
    return accept(async () => {
      const asked = await ask();
      if (!asked.ok) {
        const { error } = asked;
        return error === "already_accepted" ? { kind: "elsewhere" } : { kind: "error", error };
      }
      const { detail, relations } = asked.data;
      if (relations.successor) return undefined;
      if (choice === "merge") setStep({ name: "pick" });
      else if (!relations.predecessor && !detail.schedule?.cells.length)
        return acceptNew(detail.knownPersons);
      return undefined;
    });
  }

  function acceptNew(known: readonly KnownPerson[]) {
    const persons = personsForAccept(known);
    return acceptAsNewClass(offer, scheduleMode, { persons, archiveClassroomId });
  }

  function showMatch(classroom: Classroom) {
    return run(async () => {
      const [result, mine] = await Promise.all([
        schoolOfferApi.detail(offer.offerId, classroom.id),
        repositories.student.getByClassroomId(classroom.id),
      ]);
      if (!result.ok) throw new SchoolRefusal(result.error);
      const { preview, schedule } = result.data;
      const plan = planMatch(preview, mine, result.data);
      setStep({ name: "match", classroom, mine, plan, schedule });
    }, explain);
  }

  async function decline() {
    const isDeclined = await run(async () => {
      const result = await declineOffer(offer);
      if (!result.ok) throw new SchoolRefusal(result.error);
    }, explain);
    if (!isDeclined) return;
    void schoolOffersStore.refresh(true);
    onClose();
  }

  const panelOf = (schedule: SchoolSchedule | undefined, target: Classroom, endingId?: string) =>
    schedule && (
      <AcceptSchedulePanel
        schedule={schedule}
        target={target}
        endingId={endingId}
        mode={scheduleMode}
        onMode={setScheduleMode}
        busy={isBusy}
      />
    );

  return (
    <ResponsiveSheet
      open
      onClose={onClose}
      title={step.name === "match" ? `جفت کردن با «${step.classroom.name}»` : "کلاس از طرف مدرسه"}
    >
      <div key={step.name} ref={beginAtTop}>
        {step.name === "overview" && (
          <OfferOverviewStep
            offer={offer}
            studentCount={detail?.preview.length}
            subjects={subjects}
            relations={relations}
            canMerge={mergeCandidates(classrooms).length > 0}
            choice={choice}
            onChoice={setChosen}
            archives={archives}
            onArchives={setArchives}
            schedulePanel={choice === "new" && panelOf(detail?.schedule, provisional, archiveClassroomId)}
            isLoading={isLoading}
            busy={isBusy}
            error={error}
            onLater={onClose}
            onContinue={() => {
              if (!detail) void askFirst();
              else if (successor) void showMatch(successor);
              else if (choice === "new") void accept(() => acceptNew(knownPersons));
              else setStep({ name: "pick" });
            }}
            onDecline={() => void decline()}
          />
        )}
        {step.name === "pick" && (
          <PickClassroomStep
            offer={offer}
            busy={isBusy}
            error={error}
            onBack={() => setStep({ name: "overview" })}
            onPick={(classroom) => void showMatch(classroom)}
          />
        )}
        {step.name === "match" && (
          <MatchStudentsStep
            plan={step.plan}
            mine={step.mine}
            sameGrade={step.classroom.grade === offer.classroom.grade}
            busy={isBusy}
            error={error}
            onBack={() => setStep({ name: successor ? "overview" : "pick" })}
            onAccept={(match) =>
              void accept(() => {
                const pairs = pairsFrom(step.plan, match);
                return acceptAsMerge(offer, step.classroom.id, pairs, scheduleMode, knownPersons);
              })
            }
            schedulePanel={panelOf(step.schedule, step.classroom)}
          />
        )}
        {step.name === "questions" && (
          <IdentityQuestionsStep
            questions={step.asked.questions}
            busy={isBusy}
            error={error}
            onDone={(answers) => void accept(() => finishMerge(offer, step.asked, answers))}
          />
        )}
        {step.name === "done" && (
          <AcceptDoneStep
            outcome={step.outcome}
            organizationName={offer.organizationName}
            onClose={onClose}
          />
        )}
        {step.name === "elsewhere" && (
          <div className="grid gap-4">
            <Success>
              این پیشنهاد روی دستگاه دیگرت پذیرفته شده است. کلاس با همگام‌سازی به این گوشی هم می‌رسد.
            </Success>
            <Button className="w-full" onClick={onClose}>
              باشه
            </Button>
          </div>
        )}
      </div>
    </ResponsiveSheet>
  );
}

/** Stands for the classroom that an acceptance would make. It comes after every real one. */
function provisionalClassroom({ classroom, organizationName }: SchoolOffer): Classroom {
  const { orgClassroomId, name, grade } = classroom;
  const never = "9999-12-31T00:00:00.000Z";
  return {
    id: orgClassroomId,
    name: name.trim() || organizationName,
    grade: grade ?? 1,
    academicYear: "",
    isActive: false,
    createdAt: never,
    updatedAt: never,
    deletedAt: null,
    version: 1,
  };
}
