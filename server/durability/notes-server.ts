import { CALL_GROUPS } from "../app";
import { listen } from "../listen";
import { openServer } from "../server";
import { NOTES_MIGRATIONS, noteCalls, type Place } from "./notes";

/** A process of its own, to be killed: says that it is ready, opens its data when told their place, then tells its port. */
process.once("message", async (place: Place) => {
  const server = await openServer({
    ...place,
    calls: [...CALL_GROUPS, noteCalls],
    migrations: NOTES_MIGRATIONS,
  });
  const { port } = await listen(server.fetch, 0, "127.0.0.1");
  process.send?.(port);
});
process.send?.("ready");
