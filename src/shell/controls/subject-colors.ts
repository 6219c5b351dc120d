/** The palette's categories with the hue that draws the free colours of subjects. On equal distances the earlier one wins. */
const HUES = {
  cherry: 0,
  ember: 21,
  sun: 41,
  leaf: 85,
  mint: 142,
  lagoon: 175,
  sky: 192,
  ocean: 221,
  grape: 262,
  blossom: 333,
};

export type SubjectColor = keyof typeof HUES;

const GREYEST = 0.08;

export function subjectColorCategory(color: string | null | undefined): SubjectColor {
  const hue = hueOf(color ?? "");
  if (hue === undefined) return "ocean";
  const distance = (category: SubjectColor) => {
    const way = Math.abs(hue - HUES[category]);
    return Math.min(way, 360 - way);
  };
  const categories = Object.keys(HUES) as SubjectColor[];
  return categories.reduce((nearest, next) => (distance(next) < distance(nearest) ? next : nearest));
}

/** A colour value for marks and icons. */
export function subjectColorVar(color: string | null | undefined): string {
  return `var(--cat-${subjectColorCategory(color)}-vivid)`;
}

function hueOf(color: string): number | undefined {
  const digits = /^#?([0-9a-f]{6})$/i.exec(color.trim())?.[1];
  if (!digits) return undefined;
  const value = Number.parseInt(digits, 16);
  const [red, green, blue] = [value >> 16, (value >> 8) & 0xff, value & 0xff].map((byte) => byte / 255) as [
    number,
    number,
    number,
  ];
  const max = Math.max(red, green, blue);
  const chroma = max - Math.min(red, green, blue);
  if (chroma < GREYEST) return undefined;
  const sixth =
    max === red
      ? ((green - blue) / chroma) % 6
      : max === green
        ? (blue - red) / chroma + 2
        : (red - green) / chroma + 4;
  return (60 * sixth + 360) % 360;
}
