import { useEffect, useState } from "react";
import { pageIsIdle } from "@/platform/idle";
import { useBlockingSlot } from "@/shell/slots/use-slots";
import { useLaterView } from "@/shell/use-later-view";

const loadPrompts = () => import("./start-prompts").then((module) => module.StartPrompts);

/** The first screen comes before any question. */
export function LaterPrompts() {
  const [isIdle, setIdle] = useState(false);
  useEffect(() => void pageIsIdle().then(() => setIdle(true)), []);
  const StartPrompts = useLaterView(loadPrompts, isIdle);
  return StartPrompts ? <StartPrompts /> : <AwaitedPrompts />;
}

/** Until the prompts can speak for themselves. Else a banner would show, make way for them and come back. */
function AwaitedPrompts() {
  useBlockingSlot("postUpdate", "pending");
  return null;
}
