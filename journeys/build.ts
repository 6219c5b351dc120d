import { ensureBuilt } from "../scripts/build.mjs";

/** Journeys go through the application as it is built from the present files. */
// biome-ignore lint/style/noDefaultExport: the test runner asks for it
export default function build() {
  if (!ensureBuilt()) throw new Error("The application could not be built.");
}
