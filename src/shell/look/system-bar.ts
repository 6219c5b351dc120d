import { isPhoneShell } from "@/platform/native";
import { SystemBarColor } from "@/platform/native-modules";

type Rgb = [red: number, green: number, blue: number];

let sentLook = "";

/** Gives the page's background to the browser's bar and to the phone's. */
export async function syncSystemBarColor(): Promise<void> {
  if (!document.body) return;
  const rgb = parseOpaqueColor(getComputedStyle(document.body).backgroundColor);
  if (!rgb) return;
  const color = `#${rgb.map((channel) => channel.toString(16).padStart(2, "0")).join("")}`;
  for (const meta of document.querySelectorAll('meta[name="theme-color"]')) {
    if (meta.getAttribute("content") !== color) meta.setAttribute("content", color);
  }

  const darkIcons = luminance(rgb) > 0.18;
  const look = `${color}|${darkIcons}`;
  if (look === sentLook) return;
  sentLook = look;
  if (!isPhoneShell()) return;
  try {
    await SystemBarColor.set({ color, darkIcons });
  } catch {
    // The next change sends it again.
    sentLook = "";
  }
}

/** Runs the above now and whenever theme, look or document head change. */
export function keepSystemBarColor(): void {
  const sync = () => void syncSystemBarColor();
  sync();
  new MutationObserver(() => {
    sync();
    requestAnimationFrame(sync);
  }).observe(document.documentElement, { attributeFilter: ["class", "data-look", "style"] });
  // A title changes with the page: asked for right then, the colour would cost a layout of its own.
  new MutationObserver(() => requestAnimationFrame(() => setTimeout(sync))).observe(document.head, {
    childList: true,
    subtree: true,
    attributeFilter: ["content"],
  });
}

/** Undefined for a see-through colour and for any notation but rgb and rgba. */
function parseOpaqueColor(text: string): Rgb | undefined {
  const parts =
    /^rgba?\(([\d.\s,/%]+)\)$/
      .exec(text)?.[1]
      ?.trim()
      .split(/[\s,/]+/) ?? [];
  const [red, green, blue, alpha = 1] = parts.map(Number.parseFloat);
  if (red === undefined || green === undefined || blue === undefined || !alpha) return undefined;
  return [toByte(red), toByte(green), toByte(blue)];
}

function toByte(channel: number): number {
  return Math.min(255, Math.max(0, Math.round(channel)));
}

/** Relative luminance: from some 0.18 on, dark icons are read more easily than light ones. */
function luminance(rgb: Rgb): number {
  const [red, green, blue] = rgb.map((channel) => {
    const share = channel / 255;
    return share <= 0.03928 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  }) as Rgb;
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}
