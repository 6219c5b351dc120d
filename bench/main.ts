import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type BrowserContext, chromium, type Page } from "playwright";
import { build } from "vite";
import { findChromium } from "../scripts/chromium.mjs";
import { listen } from "../server/listen";
import { openServer } from "../server/server";
import { timeBesideModel } from "./ai-calls";
import { timeToAssess } from "./assessments";
import { timeToMark } from "./attendance";
import { timeInContentBank } from "./content-bank";
import { firstScripts } from "./first-scripts";
import { timeToSwitch } from "./frame";
import { timeToCount } from "./home";
import { timeToHomework } from "./homework";
import { timeInLessonBank } from "./lesson-bank";
import { timeToTeach } from "./lesson-today";
import { timeToTurnMonth } from "./month-report";
import type { Bench } from "./page";
import { timeToReports } from "./reports";
import { timeToTakeIn } from "./school-lists";
import { timeToSettings } from "./settings";
import { timeToHeading } from "./start";
import { openSlowed } from "./stopwatch";
import { timeStudentReports } from "./student-reports";
import { timeToStudents } from "./students";
import { timeToSync } from "./sync-calls";
import { timeToAllClasses } from "./week";

declare const bench: Bench;

const SITE = "dist/web";
const folder = await mkdtemp(join(tmpdir(), "dorvik-bench-"));
const server = await openServer({ dataDir: join(folder, "data"), siteDir: SITE });
const network = await listen(server.fetch, 0);
const origin = `http://localhost:${network.port}`;
const [script, ...workers] = await buildScripts("bench/page.ts");
let browser = await openBrowser();

try {
  const seeded = await (await openBench()).evaluate(() => bench.seed());
  // For some time the browser goes on sorting what was written, and every page would seem slower.
  await browser.close();
  browser = await openBrowser();
  const page = await openBench();

  print(["", "limit", "measured", "floor"]);
  const scripts = await firstScripts(SITE, "/home");
  print(["scripts before the first screen, packed", "170 KB", `${scripts.kilobytes.toFixed(0)} KB`, ""]);
  const emptyPage = await openSlowed(browser, `${origin}/bench`);
  const empty = await timeToHeading(emptyPage, `${origin}/bench`);
  const home = await timeToHeading(emptyPage, `${origin}/home`);
  const bare = await timeToHeading(emptyPage, `${origin}/`);
  print(["start to a filled first page", "600 ms", milliseconds(home), milliseconds(empty)]);
  print(["the same from the bare address", "600 ms", milliseconds(bare), milliseconds(empty)]);
  await emptyPage.close();

  const way = await timeToSwitch(browser, `${origin}/home`);
  print(["a sheet begins to show", "100 ms", milliseconds(way.sheet), ""]);
  print(["switch to another classroom", "200 ms", milliseconds(way.classroom), ""]);
  print(["a mark on attendance shows", "50 ms", milliseconds(await timeToMark(browser, origin)), ""]);
  print(["and is counted on the home page", "100 ms", milliseconds(await timeToCount(browser, origin)), ""]);
  print(["the week of twelve classes", "200 ms", milliseconds(await timeToAllClasses(browser, origin)), ""]);
  const students = await timeToStudents(browser, origin);
  print(["the list of 40 students", "300 ms", milliseconds(students.list), ""]);
  print(["a letter in its search field", "50 ms", milliseconds(students.letter), ""]);

  const teaching = await timeToTeach(browser, origin);
  print(["today's lessons with 300 topics", "300 ms", milliseconds(teaching.lessons), ""]);
  print(["the next topic after a record", "300 ms", milliseconds(teaching.nextTopic), ""]);

  const homework = await timeToHomework(browser, origin);
  print(["the first of 500 homework", "300 ms", milliseconds(homework.list), ""]);
  print(["the first of those that are over", "300 ms", milliseconds(homework.over), ""]);
  print(["the subjects of the homework form", "200 ms", milliseconds(homework.subjects), ""]);

  const assessing = await timeToAssess(browser, origin);
  print(["a classroom question with 40 students", "300 ms", milliseconds(assessing.questions), ""]);
  print(["a level given there shows", "60 ms", milliseconds(assessing.level), ""]);
  print(["six expectations for each of 40 students", "400 ms", milliseconds(assessing.table), ""]);

  const month = await timeToTurnMonth(browser, origin);
  print(["another month in the teacher's report", "350 ms", milliseconds(month), ""]);
  const student = await timeStudentReports(browser, origin);
  print(["another month of a student", "250 ms", milliseconds(student.month), ""]);
  print(["where 40 students stand in a subject", "600 ms", milliseconds(student.standing), ""]);

  const plans = await timeInLessonBank(browser, origin);
  print(["the lesson bank's first subject", "400 ms", milliseconds(plans.list), ""]);
  print(["another subject of it", "100 ms", milliseconds(plans.subject), ""]);
  print(["a letter in its search field", "50 ms", milliseconds(plans.search), ""]);
  print(["the next topic's plan", "100 ms", milliseconds(plans.nextTopic), ""]);
  print(["a letter in a plan's form", "50 ms", milliseconds(plans.letter), ""]);

  const reports = await timeToReports(browser, origin);
  print(["the history of a year's attendance", "500 ms", milliseconds(reports.history), ""]);
  print(["the report cards of 40 students", "600 ms", milliseconds(reports.card), ""]);
  print(["the same for another period", "250 ms", milliseconds(reports.period), ""]);
  print(["all of them as one file", "8000 ms", milliseconds(reports.pdf), ""]);

  const bank = await timeInContentBank(browser, origin);
  print(["the subjects of the content bank", "400 ms", milliseconds(bank.subjects), ""]);
  print(["a chapter of it", "100 ms", milliseconds(bank.chapter), ""]);
  print(["twelve stored pictures", "700 ms", milliseconds(bank.gallery), ""]);
  print(["one of them on the whole screen", "100 ms", milliseconds(bank.viewer), ""]);

  const settings = await timeToSettings(browser, origin);
  print(["the first tab of the settings", "400 ms", milliseconds(settings.tab), ""]);
  print(["a letter in their search field", "50 ms", milliseconds(settings.search), ""]);

  const sync = await timeToSync(server, origin);
  print(["the server takes 500 changes", "100 ms", milliseconds(sync.push), ""]);
  print(["the server gives 6,300 class days", "3000 ms", milliseconds(sync.pull), ""]);
  const school = await timeToTakeIn(server, folder);
  print(["a school of 1,000 students is taken in", "2000 ms", milliseconds(school.whole), ""]);
  print(["meanwhile the server can't write for", "500 ms", milliseconds(school.locked), ""]);
  const { alone, beside } = await timeBesideModel(folder);
  print([
    "a call while 200 devices wait for a text",
    "as without",
    milliseconds(beside),
    milliseconds(alone),
  ]);

  await page.bringToFront();
  // They bring classes, schools and an account of their own, which the pages above must not show.
  const rows = await page.evaluate((years) => bench.prepare(years), seeded);
  const devtools = await browser.newCDPSession(page);
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: 4 });
  for (let number = 0; number < rows; number++) {
    const { name, limit, time, floor } = await page.evaluate((row) => bench.measure(row), number);
    print([name, limit, milliseconds(time), floor === undefined ? "" : milliseconds(floor)]);
  }
  const backups = await page.evaluate(() => bench.backups());
  print(["all attendance as a spreadsheet", "10,000 ms", milliseconds(backups.csv)]);
  print(["a backup is packed", "15,000 ms", milliseconds(backups.pack)]);
  print(["a tap waits meanwhile", "200 ms", milliseconds(backups.wait)]);
  print(["a backup is restored", "120,000 ms", milliseconds(backups.restore)]);
} finally {
  await browser.close();
  await network.close();
  server.close();
  await rm(folder, { recursive: true, force: true });
}

/** With a profile on the disk, as a phone has it: a private window would keep the database in memory. */
async function openBrowser(): Promise<BrowserContext> {
  const context = await chromium.launchPersistentContext(join(folder, "profile"), {
    executablePath: findChromium(),
    timezoneId: "Asia/Tehran",
    locale: "fa-IR",
    viewport: { width: 390, height: 844 },
    isMobile: true,
    hasTouch: true,
  });
  await context.route("**/bench", (route) =>
    route.fulfill({ contentType: "text/html", body: "<!doctype html><h1>Empty</h1>" }),
  );
  // The topics are the bench's own: the server's syllabus would come between them.
  await context.route("**/content/manifest?*", (route) => route.abort());
  for (const { path, code } of workers) {
    await context.route(`**/${path}`, (route) =>
      route.fulfill({ contentType: "text/javascript", body: code }),
    );
  }
  return context;
}

/** The page that fills the database and works on it. */
async function openBench(): Promise<Page> {
  const page = await browser.newPage();
  await page.goto(`${origin}/bench`);
  await page.addScriptTag({ content: script?.code });
  return page;
}

function milliseconds(time: number): string {
  return `${time.toFixed(1)} ms`;
}

function print([name = "", ...figures]: string[]): void {
  console.log(name.padEnd(44) + figures.map((figure) => figure.padStart(13)).join(""));
}

/** The page's part of the bench as one script, followed by those of its workers. */
async function buildScripts(entry: string): Promise<{ path: string; code: string }[]> {
  const result = await build({
    configFile: false,
    publicDir: false,
    logLevel: "warn",
    resolve: { alias: { "@": join(process.cwd(), "src") } },
    // A script that is no module has no address of its own to find its workers by.
    define: { "import.meta.url": "location.href" },
    build: { write: false, lib: { entry, formats: ["iife"], name: "benchPage" } },
  });
  const [bundle] = [result].flat();
  if (!bundle || !("output" in bundle)) throw new Error("The bench's script was not built.");
  return bundle.output.map((file) => ({
    path: file.fileName,
    code: file.type === "chunk" ? file.code : String(file.source),
  }));
}
