export const FONT_SCALE_OPTIONS = [1, 1.1, 1.2, 1.3] as const;

export type FontScale = (typeof FONT_SCALE_OPTIONS)[number];

export function normalizeFontScale(value: unknown): FontScale {
  return FONT_SCALE_OPTIONS.find((scale) => scale === Number(value)) ?? 1;
}

/** Enlarges text only, never the layout. */
export function applyFontScale(value: unknown): void {
  document.documentElement.style.setProperty("--font-scale", String(normalizeFontScale(value)));
}
