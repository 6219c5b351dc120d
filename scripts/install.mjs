import { spawnSync } from "node:child_process";
import { readFileSync } from "node:fs";
import { fileURLToPath } from "node:url";

const root = new URL("../", import.meta.url);

/** Installs the packages of the lock file when they aren't there in its versions. Ends the process when that fails. */
export function ensureInstalled() {
  if (isInstalled()) return;
  console.log("Installing packages…");
  const { status } = spawnSync("npm", ["ci", "--include=dev", "--no-progress"], {
    cwd: fileURLToPath(root),
    stdio: "inherit",
    shell: process.platform === "win32",
  });
  if (status === 0) return;
  console.error("The packages could not be installed. npm's own message above says why.");
  process.exit(1);
}

/** npm writes its list of what stands in node_modules last, so an installation that was cut off has none. */
function isInstalled() {
  const present = packagesOf("node_modules/.package-lock.json");
  const wanted = Object.entries(packagesOf("package-lock.json") ?? {});
  return (
    present !== undefined &&
    wanted.every(([path, { version, optional }]) => {
      const isForAnotherSystem = optional && !present[path];
      return path === "" || isForAnotherSystem || present[path]?.version === version;
    })
  );
}

function packagesOf(file) {
  try {
    return JSON.parse(readFileSync(new URL(file, root), "utf8")).packages;
  } catch {
    return undefined;
  }
}
