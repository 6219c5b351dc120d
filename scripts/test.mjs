import { spawnSync } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { ensureBuilt } from "./build.mjs";
import { findChromium } from "./chromium.mjs";
import { ensureInstalled } from "./install.mjs";

const HANGS_AFTER = 20 * 60_000;

/** Everything runs even when an earlier step failed, so that one run shows all that is wrong. */
ensureInstalled();
process.env.CHROMIUM = findChromium() ?? installChromium();

const reports = mkdtempSync(join(tmpdir(), "dorvik-test-"));
const unitReport = join(reports, "unit.json");
const journeyReport = join(reports, "journeys.json");

const steps = [
  ["format and lint", () => run("biome", "ci", "--error-on-warnings", ".")],
  ["types", () => run("tsc")],
  [
    "unit tests",
    () =>
      run(
        "vitest",
        "run",
        "--allowOnly=false",
        "--reporter=default",
        "--reporter=json",
        `--outputFile.json=${unitReport}`,
      ),
  ],
  ["build", () => ensureBuilt()],
  ["journeys", () => run("playwright", "test", "--forbid-only", "--reporter=list,json")],
];
process.env.PLAYWRIGHT_JSON_OUTPUT_NAME = journeyReport;

const failures = [];
for (const [name, step] of steps) {
  const start = Date.now();
  console.log(`\n▸ ${name}`);
  const passed = step();
  console.log(`${passed ? "✓" : "✗"} ${name} (${((Date.now() - start) / 1000).toFixed(1)} s)`);
  if (!passed) failures.push(name);
}

const unit = countOf(unitReport, (report) => [report.numPassedTests, report.numFailedTests]);
const journeys = countOf(journeyReport, ({ stats }) => [stats.expected + stats.flaky, stats.unexpected]);
const flaky = flakyJourneys();
rmSync(reports, { recursive: true, force: true });

const passed = unit.passed + journeys.passed;
const failed = unit.failed + journeys.failed;
if (failures.length) console.log(`\nFailed: ${failures.join(", ")}`);
if (flaky.length) console.log(`\nPassed only at the second try:\n${flaky.join("\n")}`);
console.log(`\n${passed} passed, ${failed} failed`);
process.exitCode = failures.length || failed || !passed ? 1 : 0;

/** A tool that never ends, because its browser hangs, says nothing about the code and gets a second try. */
function run(tool, ...args) {
  for (let attempt = 1; attempt <= 2; attempt++) {
    const { status, error } = spawnSync(join("node_modules", ".bin", tool), args, {
      stdio: "inherit",
      shell: process.platform === "win32",
      timeout: HANGS_AFTER,
      killSignal: "SIGKILL",
    });
    if (error?.code !== "ETIMEDOUT") return status === 0;
    console.log(`${tool} hangs: stopped after ${HANGS_AFTER / 60_000} minutes.`);
  }
  return false;
}

/** A report that a crashed runner never wrote counts nothing; the step itself has failed by then. */
function countOf(file, read) {
  try {
    const [passed, failed] = read(JSON.parse(readFileSync(file, "utf8")));
    return { passed, failed };
  } catch {
    return { passed: 0, failed: 0 };
  }
}

/** A journey that needs luck fails somebody's next run, so it doesn't pass unseen. */
function flakyJourneys() {
  try {
    return JSON.parse(readFileSync(journeyReport, "utf8")).suites.flatMap(flakyOf);
  } catch {
    return [];
  }
}

function flakyOf({ specs = [], suites = [] }) {
  const own = specs.filter(({ tests }) => tests.some(({ status }) => status === "flaky"));
  return [...own.map(({ file, line, title }) => `${file}:${line} ${title}`), ...suites.flatMap(flakyOf)];
}

function installChromium() {
  if (process.platform === "linux" && process.getuid?.() === 0) {
    console.log("Chromium is missing; installing it with the system's package manager.");
    spawnSync("apt-get", ["update", "-qq"], { stdio: "inherit" });
    spawnSync("apt-get", ["install", "-y", "-qq", "chromium"], { stdio: "inherit" });
  }
  if (!findChromium()) {
    console.log("Chromium is missing; Playwright fetches its own.");
    run("playwright", "install", "chromium");
  }
  const found = findChromium();
  if (found) return found;
  console.error("The tests need Chromium. Install it, or name its program in the setting CHROMIUM.");
  process.exit(1);
}
