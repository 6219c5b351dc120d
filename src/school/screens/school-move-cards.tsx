import { useState, useSyncExternalStore } from "react";
import { Button } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { useLiveQuery } from "@/shell/use-live-query";
import { addMovedStudent, type MoveCard, readMoveCards } from "../link/school-cards";
import { type SchoolMove, schoolMoves } from "../link/school-moves";
import { NOT_STORED } from "./school-refusal";

const keyOf = ({ orgStudentId, toClassroomId }: SchoolMove) => `${orgStudentId} ${toClassroomId}`;
/** Other moves mean other cards. */
const cardsOf = (_moves: string) => readMoveCards();

/** Students whom the school has put into another of the teacher's classrooms. She decides whether they come there. */
export function SchoolMoveCards() {
  const moves = useSyncExternalStore(schoolMoves.subscribe, schoolMoves.list);
  const { data: cards = [] } = useLiveQuery(cardsOf, [JSON.stringify(moves)]);
  const [running, setRunning] = useState<string>();
  const [failed, setFailed] = useState<string>();

  async function add({ move }: MoveCard) {
    setRunning(keyOf(move));
    setFailed(undefined);
    try {
      await addMovedStudent(move);
    } catch {
      setFailed(keyOf(move));
    }
    setRunning(undefined);
  }

  if (!moves.length) return null;
  return cards.map((card) => {
    const { studentName, fromClassName, toClassName, move } = card;
    const key = keyOf(move);
    return (
      <section key={key} className="card wrap-anywhere grid gap-3 p-4">
        <div className="grid gap-0.5">
          <h3 className="font-semibold leading-relaxed">{`${studentName} به کلاس «${toClassName}» رفت`}</h3>
          <p className="text-muted-foreground text-sm">
            {`مدرسه او را از «${fromClassName}» برد. ردیفش در «${fromClassName}» با همه‌ی سابقه می‌ماند؛ اگر بخواهی، در «${toClassName}» هم بیفزایش.`}
          </p>
        </div>
        {failed === key && <ActionError>{NOT_STORED}</ActionError>}
        <div className="flex flex-wrap gap-2">
          <Button
            variant="quiet"
            className="grow"
            busy={running === key}
            disabled={running !== undefined && running !== key}
            onClick={() => void add(card)}
          >
            {`افزودن به کلاس «${toClassName}»`}
          </Button>
          <Button variant="ghost" disabled={running !== undefined} onClick={() => schoolMoves.remove(move)}>
            لازم نیست
          </Button>
        </div>
      </section>
    );
  });
}
