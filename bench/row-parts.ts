import type { BaseEntity } from "@/store/core/records";

export function range(length: number): number[] {
  return Array.from({ length }, (_, index) => index);
}

export function base(id: string): BaseEntity {
  const time = "2026-10-01T06:00:00.000Z";
  return { id, createdAt: time, updatedAt: time, deletedAt: null, version: 1 };
}

/** School days from the first of October on, five a week. */
export function dayOf(year: number, number: number): string {
  const day = new Date(Date.UTC(year, 9, 1 + Math.floor(number / 5) * 7 + (number % 5)));
  return day.toISOString().slice(0, 10);
}
