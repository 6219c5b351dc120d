import { flushSync } from "react-dom";
import { expect, onTestFinished, test, vi } from "vitest";
import { render } from "@/testing/render";
import { useMoment } from "./use-moment";

function Copying() {
  const [said = "کپی", say] = useMoment<string>(1000);
  return (
    <button type="button" onClick={() => say("کپی شد")}>
      {said}
    </button>
  );
}

test("what is said again has its full time", () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  const { container } = render(<Copying />);
  const press = () => flushSync(() => container.querySelector("button")?.click());
  const pass = (time: number) => flushSync(() => void vi.advanceTimersByTime(time));
  press();
  pass(600);
  press();
  pass(600);
  expect(container.textContent).toBe("کپی شد");
  pass(400);
  expect(container.textContent).toBe("کپی");
});
