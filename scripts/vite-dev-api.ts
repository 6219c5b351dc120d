import { getRequestListener } from "@hono/node-server";
import type { Plugin } from "vite";

type OpenServer = typeof import("../server/server.ts").openServer;
type ReadSettings = typeof import("../server/settings.ts").readSettings;

/** While developing, the server's API answers under the same address as the pages and reloads with its files. */
export function devServerApi(): Plugin {
  return {
    name: "dev-server-api",
    apply: "serve",
    configureServer(vite) {
      if (process.env.VITEST) return;
      let loaded: OpenServer | undefined;
      let server: ReturnType<OpenServer> | undefined;

      /** The loaded function is another one after a change; the database is then opened anew. */
      async function currentServer() {
        const openServer: OpenServer = (await vite.ssrLoadModule("/server/server.ts")).openServer;
        const readSettings: ReadSettings = (await vite.ssrLoadModule("/server/settings.ts")).readSettings;
        if (server && openServer === loaded) return server;
        server?.then((previous) => previous.close()).catch(() => {});
        loaded = openServer;
        server = openServer(readSettings());
        server.catch(() => {
          server = undefined;
        });
        return server;
      }

      vite.middlewares.use(async (request, response, next) => {
        if (!request.url?.startsWith("/api/")) return next();
        try {
          const { fetch } = await currentServer();
          await getRequestListener(fetch)(request, response);
        } catch (error) {
          next(error);
        }
      });
    },
  };
}
