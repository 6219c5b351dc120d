import type { ReactNode } from "react";
import { useFocusOnward } from "@/shell/controls/use-focus-onward";

interface StepViewProps {
  title: string;
  text: ReactNode;
  children: ReactNode;
}

/** One question of the first run's sign-in. */
export function StepView(props: StepViewProps) {
  return <Question key={props.title} {...props} />;
}

function Question({ title, text, children }: StepViewProps) {
  const block = useFocusOnward<HTMLDivElement>();
  return (
    <div ref={block} tabIndex={-1} className="grid gap-4 outline-none">
      <div className="grid gap-1">
        <h2 className="font-bold text-lg">{title}</h2>
        <p className="text-muted-foreground">{text}</p>
      </div>
      {children}
    </div>
  );
}
