import { toPersianDigits } from "@/store/rules/digits";

/** Minutes and seconds as players show them. */
export function formatMediaTime(seconds: number): string {
  const whole = Number.isFinite(seconds) && seconds > 0 ? Math.floor(seconds) : 0;
  return toPersianDigits(`${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, "0")}`);
}
