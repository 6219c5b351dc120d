import { ensureInstalled } from "./install.mjs";

ensureInstalled();
const { createServer } = await import("vite");
const port = Number(process.env.PORT) || undefined;
const server = await createServer({ server: { port } });
await server.listen();
server.printUrls();
