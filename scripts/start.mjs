import { fileURLToPath } from "node:url";
import { ensureBuilt } from "./build.mjs";
import { ensureInstalled } from "./install.mjs";

process.chdir(fileURLToPath(new URL("../", import.meta.url)));
if (process.env.npm_lifecycle_event) stopWithNpm();
ensureInstalled();
if (ensureBuilt()) await import("../dist/server/main.js");
else process.exitCode = 1;

/** npm hands SIGTERM to the shell between us, which ends without passing it on: the server would go on, holding the port. */
function stopWithNpm() {
  const shell = process.ppid;
  const watch = setInterval(() => {
    if (process.ppid === shell) return;
    clearInterval(watch);
    process.kill(process.pid, "SIGTERM");
  }, 500);
  watch.unref();
}
