import { getRequestListener } from "@hono/node-server";
import type { Plugin } from "vite";

/** While developing, the server's API answers under the same address as the pages and reloads with its files. */
export function devServerApi(): Plugin {
  return {
    name: "dev-server-api",
    apply: "serve",
    configureServer(vite) {
      if (process.env.VITEST) return;
      const listener = getRequestListener(async (request) => {
        const { handleDevRequest } = await vite.ssrLoadModule("/server/dev.ts");
        return handleDevRequest(request);
      });
      vite.middlewares.use((request, response, next) => {
        if (request.url?.startsWith("/api/")) void listener(request, response);
        else next();
      });
    },
  };
}
