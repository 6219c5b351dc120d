import { tabStorage } from "@/platform/storage";

const LEFT_BUILD_KEY = "left_build";

/** Names the build that this page came from: every build has a first script of its own. */
const firstScript = () => document.querySelector("script[type=module][src]")?.getAttribute("src");

/** False also when the server can't be asked. */
export async function isServerNewer(): Promise<boolean> {
  const script = firstScript();
  const newest = await fetch("/index.html", { cache: "no-cache" }).catch(() => undefined);
  return Boolean(script && newest?.ok && !(await newest.text()).includes(script));
}

/**
 * For a page whose scripts the server no longer has: loads its document again where that names newer ones. False when
 * it would lead nowhere, also because it has already led back to this build.
 */
export async function moveToNewerBuild(): Promise<boolean> {
  const build = firstScript();
  if (!build || tabStorage.read(LEFT_BUILD_KEY) === build || !(await isServerNewer())) return false;
  if (!tabStorage.write(LEFT_BUILD_KEY, build)) return false;
  window.location.reload();
  return true;
}
