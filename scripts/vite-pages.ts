import type { Plugin, Rollup } from "vite";
import { ADDRESSES } from "../src/shell/addresses.ts";

/**
 * Writes one HTML file for each address, so that any static host serves deep links and the service worker
 * can keep them. Each document asks for its own page's scripts at once instead of after the start-up.
 */
export function pageDocuments(): Plugin {
  return {
    name: "page-documents",
    apply: "build",
    enforce: "post",
    generateBundle(_, bundle) {
      const shell = bundle["index.html"];
      if (shell?.type !== "asset") return;
      const html = String(shell.source);
      const chunks = Object.values(bundle).filter((file) => file.type === "chunk");
      const entry = chunks.find((chunk) => chunk.isEntry);
      if (!entry) throw new Error("The build has no entry script.");

      for (const address of ADDRESSES) {
        const folder = address === "/" ? "" : address;
        const module = `/src/pages${folder}/page.tsx`;
        const page = chunks.find((chunk) => chunk.moduleIds.some((id) => id.endsWith(module)));
        if (!page)
          throw new Error(`The address ${address} has no page: src/pages${folder}/page.tsx is missing.`);
        const links = [...scriptsOf(page, bundle, scriptsOf(entry, bundle))]
          .filter((file) => file !== entry.fileName)
          .map((file) => `<link rel="modulepreload" crossorigin href="/${file}">`);
        const source = html.replace("</head>", `${links.join("")}</head>`);
        if (address === "/") shell.source = source;
        else this.emitFile({ type: "asset", fileName: `${address.slice(1)}/index.html`, source });
      }
      this.emitFile({ type: "asset", fileName: "404.html", source: html });
    },
  };
}

/** The chunk and everything that it imports statically. */
function scriptsOf(chunk: Rollup.OutputChunk, bundle: Rollup.OutputBundle, found = new Set<string>()) {
  if (found.has(chunk.fileName)) return found;
  found.add(chunk.fileName);
  for (const name of chunk.imports) {
    const file = bundle[name];
    if (file?.type === "chunk") scriptsOf(file, bundle, found);
  }
  return found;
}
