import { spawn } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { availableParallelism, tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { ensureInstalled } from "./install.mjs";

/*
 * Looks for accidents that synchronisation doesn't survive: `npm run simulate -- 5000` plays that many new stories,
 * `npm run simulate -- 1 427` tells the one of seed 427. A seed that fails belongs into the test's own list.
 */
process.chdir(fileURLToPath(new URL("../", import.meta.url)));
ensureInstalled();

const [count = 2000, start = Math.floor(Math.random() * 1_000_000_000)] = process.argv.slice(2).map(Number);
const workers = Math.min(count, availableParallelism());
const share = Math.ceil(count / workers);
const reports = mkdtempSync(join(tmpdir(), "dorvik-simulation-"));
console.log(`Seeds ${start} to ${start + count - 1}`);

const played = await Promise.all(
  Array.from({ length: workers }, (_, index) =>
    play(start + index * share, Math.min(start + (index + 1) * share, start + count) - 1, `${index}.json`),
  ),
);
rmSync(reports, { recursive: true, force: true });
const stories = played.flat();
const failed = stories.filter(({ status }) => status !== "passed");
for (const { title, failureMessages } of failed) console.log(`\n${title}\n${failureMessages.join("\n")}`);
console.log(`\n${stories.length} stories, ${failed.length} with a loss`);
process.exitCode = failed.length || stories.length !== count ? 1 : 0;

async function play(first, last, report) {
  if (last < first) return [];
  const file = join(reports, report);
  const args = ["run", "src/sync/simulation", "--retry=0", "--reporter=json", `--outputFile.json=${file}`];
  // The other keeps the story to itself.
  if (count === 1) args.push("--reporter=default");
  const child = spawn(join("node_modules", ".bin", "vitest"), args, {
    env: { ...process.env, NEXT_PUBLIC_SYNC_SEEDS: `${first}-${last}` },
    stdio: ["ignore", count === 1 ? "inherit" : "ignore", "inherit"],
    shell: process.platform === "win32",
  });
  await new Promise((resolve) => child.once("close", resolve));
  const { testResults } = JSON.parse(readFileSync(file, "utf8"));
  return testResults.flatMap(({ assertionResults }) => assertionResults);
}
