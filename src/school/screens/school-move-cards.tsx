import { useEffect, useState, useSyncExternalStore } from "react";
import { Button } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { addMovedStudent, type MoveCard, readMoveCards } from "../link/school-cards";
import { schoolMoves } from "../link/school-moves";
import { NOT_STORED } from "./school-refusal";

const keyOf = ({ move }: MoveCard) => `${move.orgStudentId} ${move.toClassroomId}`;

/** Students whom the school has put into another of the teacher's classrooms. She decides whether they come there. */
export function SchoolMoveCards() {
  const moves = useSyncExternalStore(schoolMoves.subscribe, schoolMoves.list);
  const [cards, setCards] = useState<MoveCard[]>([]);
  const [running, setRunning] = useState<string>();
  const [failed, setFailed] = useState<string>();

  useEffect(() => {
    let isCurrent = true;
    if (moves.length) {
      readMoveCards().then(
        (read) => isCurrent && setCards(read),
        // They stay listed; the next change reads them again.
        () => undefined,
      );
    }
    return () => {
      isCurrent = false;
    };
  }, [moves]);

  async function add(card: MoveCard) {
    setRunning(keyOf(card));
    setFailed(undefined);
    try {
      await addMovedStudent(card.move);
    } catch {
      setFailed(keyOf(card));
    }
    setRunning(undefined);
  }

  if (!moves.length) return null;
  return cards.map((card) => {
    const { studentName, fromClassName, toClassName, move } = card;
    const key = keyOf(card);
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
