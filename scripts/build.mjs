import { spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import { existsSync, readdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from "node:fs";
import { join, relative } from "node:path";
import { fileURLToPath } from "node:url";

const root = fileURLToPath(new URL("../", import.meta.url));
const viteProgram = "node_modules/vite/bin/vite.js";
const shared = ["package-lock.json", "vite.config.ts", "scripts", "src"];

const parts = [
  {
    name: "web",
    inputs: [
      ...shared,
      "index.html",
      "public",
      ".env",
      ".env.local",
      ".env.production",
      ".env.production.local",
    ],
    command: (outDir) => [viteProgram, "build", "--logLevel", "warn", "--emptyOutDir", "--outDir", outDir],
  },
  {
    name: "server",
    inputs: [...shared, "server"],
    command: (outDir) => ["scripts/build-server.mjs", outDir],
  },
];

/** Builds dist/web and dist/server where something they are made of has changed. False when a build fails. */
export function ensureBuilt() {
  return parts.every(ensurePart);
}

/** A part is built beside its place and put there in one step, with its inputs' fingerprint inside: half a build never counts. */
function ensurePart({ name, inputs, command }) {
  const place = join(root, "dist", name);
  const fingerprint = fingerprintOf(inputs);
  if (readStamp(place) === fingerprint) return true;

  console.log(`Building dist/${name}…`);
  removeLeftovers();
  const fresh = join(root, "dist", `.building-${process.pid}`);
  const { status } = spawnSync(process.execPath, command(fresh), {
    cwd: root,
    stdio: "inherit",
    env: { ...process.env, NODE_ENV: "production" },
  });
  if (status === 0) {
    writeFileSync(join(fresh, ".fingerprint"), fingerprint);
    replace(place, fresh);
  }
  rmSync(fresh, { recursive: true, force: true });
  return status === 0;
}

function fingerprintOf(inputs) {
  const hash = createHash("sha256");
  for (const [name, value] of Object.entries(process.env).sort())
    if (name.startsWith("NEXT_PUBLIC_")) hash.update(`${name}=${value}\n`);
  for (const file of inputs.flatMap(filesUnder).sort())
    hash.update(`${file}\n`).update(readFileSync(join(root, file)));
  return hash.digest("hex");
}

function filesUnder(path) {
  const full = join(root, path);
  if (!existsSync(full)) return [];
  if (statSync(full).isFile()) return [path];
  return readdirSync(full, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile() && !entry.name.includes(".test."))
    .map((entry) => relative(root, join(entry.parentPath, entry.name)));
}

function readStamp(place) {
  try {
    return readFileSync(join(place, ".fingerprint"), "utf8");
  } catch {
    return undefined;
  }
}

/** Another process may be doing the same at this moment; whoever comes last wins. */
function replace(place, fresh) {
  const old = `${fresh}-old`;
  for (let attempt = 1; ; attempt++) {
    try {
      if (existsSync(place)) renameSync(place, old);
      renameSync(fresh, place);
      break;
    } catch (error) {
      if (attempt === 10) throw error;
    } finally {
      rmSync(old, { recursive: true, force: true });
    }
  }
}

/** What a killed build has left behind. */
function removeLeftovers() {
  const dist = join(root, "dist");
  if (!existsSync(dist)) return;
  for (const name of readdirSync(dist)) {
    const [, pid] = /^\.building-(\d+)/.exec(name) ?? [];
    if (pid && !isRunning(Number(pid))) rmSync(join(dist, name), { recursive: true, force: true });
  }
}

function isRunning(pid) {
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    return error.code === "EPERM";
  }
}
