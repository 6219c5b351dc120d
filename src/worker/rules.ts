/** The folder whose files carry their content's hash in their names, so none of them ever changes. */
const STATIC_FOLDER = "/assets/";

export type Route = "media" | "document" | "api" | "static" | "image" | "furniture" | "other";

interface AskedFor {
  method: string;
  mode: string;
  url: string;
}

/** Undefined: the browser answers without the worker. */
export function routeOf({ method, mode, url }: AskedFor, site: string, mediaHost: string): Route | undefined {
  if (method !== "GET") return undefined;
  const { hostname, origin, pathname } = new URL(url);
  // Media kept at the site's own address would otherwise take the scripts along.
  if (origin !== site) return mediaHost !== "" && hostname === mediaHost ? "media" : undefined;
  if (mode === "navigate") return "document";
  if (isApiPath(pathname)) return "api";
  if (isStaticPath(pathname)) return "static";
  if (pathname.startsWith("/img/")) return "image";
  if (/^\/(fonts|icons)\//.test(pathname)) return "furniture";
  return "other";
}

function isApiPath(path: string): boolean {
  return path.startsWith("/api/") || path.includes("/v1/");
}

export function isStaticPath(path: string): boolean {
  return path.startsWith(STATIC_FOLDER) && !isApiPath(path);
}

/** The file that a host would send for an address. */
export function documentPathOf(path: string): string {
  return path.endsWith(".html") ? path : `${path.replace(/\/+$/, "")}/index.html`;
}

/** Many hosts answer a missing file with a page, and say that all is well. */
export function isExpectedType(path: string, type: string | null): boolean {
  return path.endsWith(".html") === /^text\/html\b/i.test(type ?? "");
}

/** False for a document that the server already has from another build: its scripts are not among these files. */
export function fitsBuild(html: string, paths: ReadonlySet<string>): boolean {
  return [...html.matchAll(/["'](\/assets\/[^"']+)["']/g)].every(([, path = ""]) => paths.has(path));
}
