/** Pages that stand in the in-app frame. */
const IN_APP_ADDRESSES = [
  "/home",
  "/students",
  "/students/new",
  "/student",
  "/student/edit",
  "/student/monthly-report",
  "/attendance/today",
  "/schedule",
  "/schedule/edit",
  "/lesson-today",
  "/lesson-bank",
  "/content-bank",
  "/content-bank/browse",
  "/content-bank/worksheets",
  "/content-library",
  "/question-bank",
  "/exam/new",
  "/classroom-question",
  "/parent-meetings",
  "/reports",
  "/reports/attendance",
  "/reports/behavior",
  "/reports/descriptive",
  "/reports/homework",
  "/reports/notes",
  "/reports/report-card",
  "/reports/teacher-month",
  "/reports/teaching",
  "/ai-hub",
  "/new-year",
  "/settings",
] as const;

/** Every address of the application. Each has a folder of the same name under pages/ and a document of its own in the build. */
export const ADDRESSES = [
  "/",
  "/onboarding",
  "/onboarding/account",
  "/onboarding/teacher",
  "/onboarding/classroom",
  "/onboarding/schedule",
  "/onboarding/students",
  "/onboarding/review",
  ...IN_APP_ADDRESSES,
] as const;

export type Address = (typeof ADDRESSES)[number];

/** The one way to write a link: a misspelt address does not compile, absent parameters are left out. */
export function linkTo(address: Address, parameters: Record<string, string | undefined> = {}): string {
  const query = new URLSearchParams();
  for (const [name, value] of Object.entries(parameters)) if (value !== undefined) query.set(name, value);
  // Older browsers can't count them.
  return `${query}` ? `${address}?${query}` : address;
}

/** The address that a path names, or undefined. Hosts may add a trailing "/" or the document's own name. */
export function addressOf(path: string): Address | undefined {
  const plain = path.replace(/(\/index)?\.html$/, "").replace(/\/+$/, "") || "/";
  return ADDRESSES.find((address) => address === plain);
}

export function isInApp(address: Address): boolean {
  return (IN_APP_ADDRESSES as readonly string[]).includes(address);
}

/** The steps of the setup hand each other in memory what the last one saves: a page load between them would lose it. */
export function isInSetup(path: string): boolean {
  return path.startsWith("/onboarding");
}
