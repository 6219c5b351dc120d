const KILOBYTE = 1024;
const MEGABYTE = KILOBYTE * KILOBYTE;

const whole = new Intl.NumberFormat("fa-IR", { maximumFractionDigits: 0 });
const withTenths = new Intl.NumberFormat("fa-IR", { minimumFractionDigits: 1, maximumFractionDigits: 1 });

export function fileSizeText(bytes: number): string {
  if (bytes >= MEGABYTE) return `${withTenths.format(bytes / MEGABYTE)} مگابایت`;
  return `${whole.format(bytes / KILOBYTE)} کیلوبایت`;
}
