import { CalendarClock } from "lucide-react";
import { useState } from "react";
import { Button } from "@/shell/controls/button";
import { useLaterView } from "@/shell/use-later-view";
import type { HomeAlert } from "./home-today-data";

const loadSheet = () => import("./home-alerts-sheet").then((module) => module.HomeAlertsSheet);

/** Stands in the header only while there is something to say. */
export function HomeAlertsButton({ alerts }: { alerts: readonly HomeAlert[] }) {
  const [isOpen, setOpen] = useState(false);
  const Sheet = useLaterView(loadSheet, isOpen);
  return (
    <>
      {alerts.length > 0 && (
        <Button
          variant="ghost"
          size="icon"
          aria-label="هشدارها و یادآوری‌ها"
          className="text-warning-foreground"
          onClick={() => setOpen(true)}
        >
          <CalendarClock />
        </Button>
      )}
      {Sheet && <Sheet open={isOpen} alerts={alerts} onClose={() => setOpen(false)} />}
    </>
  );
}
