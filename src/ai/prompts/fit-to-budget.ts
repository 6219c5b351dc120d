import { AI_INPUT_BUDGET, type AiKind } from "@/ai/request/ai-kinds";
import { TEACHER_GENDER_LINE_MAX } from "./teacher-address";

/** One way to make the data of a prompt smaller, one item at a time. */
export interface DropStep<Context> {
  label: string;
  /** A smaller copy; nothing where this step has nothing left to take away. */
  apply(context: Context): Context | null | undefined;
}

export interface FitResult<Context> {
  prompt: string;
  /** The data that are in the prompt. */
  ctx: Context;
  /** The labels of the steps, each as often as it was applied. */
  dropped: string[];
  fits: boolean;
}

/** How long a prompt may be before the line on how to address the teacher comes in front. */
export function promptRoom(kind: AiKind): number {
  return AI_INPUT_BUDGET[kind] - TEACHER_GENDER_LINE_MAX;
}

/**
 * Takes away what matters least until the prompt fits. The steps stand in order: the next begins only when the one
 * before has nothing left. What still doesn't fit after them is sent all the same, and `callAi` refuses it.
 */
export function fitToBudget<Context>(
  context: Context,
  render: (context: Context) => string,
  room: number,
  steps: readonly DropStep<Context>[],
): FitResult<Context> {
  let ctx = context;
  let prompt = render(ctx);
  const dropped: string[] = [];
  for (const { label, apply } of steps) {
    while (prompt.length > room) {
      const smaller = apply(ctx);
      if (!smaller) break;
      ctx = smaller;
      prompt = render(ctx);
      dropped.push(label);
    }
  }
  return { prompt, ctx, dropped, fits: prompt.length <= room };
}

type WithList<Field extends string> = { readonly [Name in Field]?: readonly unknown[] | undefined };

/** Takes the first item of a list. */
export function dropFirst<Context extends WithList<Field>, Field extends string>(
  label: string,
  field: Field,
): DropStep<Context> {
  return dropFrom(label, field, (list) => list.slice(1));
}

/** Takes the last item of a list. */
export function dropLast<Context extends WithList<Field>, Field extends string>(
  label: string,
  field: Field,
): DropStep<Context> {
  return dropFrom(label, field, (list) => list.slice(0, -1));
}

function dropFrom<Context extends WithList<Field>, Field extends string>(
  label: string,
  field: Field,
  shorten: (list: readonly unknown[]) => unknown[],
): DropStep<Context> {
  return {
    label,
    apply(context) {
      const list: readonly unknown[] = context[field] ?? [];
      return list.length ? { ...context, [field]: shorten(list) } : undefined;
    },
  };
}

/** Takes an optional field. */
export function dropField<Context extends { readonly [Name in Field]?: unknown }, Field extends string>(
  label: string,
  field: Field,
): DropStep<Context> {
  return {
    label,
    apply: (context) => (context[field] === undefined ? undefined : { ...context, [field]: undefined }),
  };
}
