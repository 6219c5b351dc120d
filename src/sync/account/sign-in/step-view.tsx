import type { ReactNode } from "react";

interface StepViewProps {
  title: string;
  text: ReactNode;
  children: ReactNode;
}

/** One question of the first run's sign-in. */
export function StepView({ title, text, children }: StepViewProps) {
  return (
    <div className="grid gap-4">
      <div className="grid gap-1">
        <h2 className="font-bold text-lg">{title}</h2>
        <p className="text-muted-foreground">{text}</p>
      </div>
      {children}
    </div>
  );
}
