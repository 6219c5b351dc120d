import { createRoot } from "react-dom/client";
import { loadPage } from "./pages/page-loader";
import { Pages } from "./pages/pages";
import { addressOf } from "./shell/addresses";
import { Providers } from "./shell/start/providers";
import "./shell/look/style.css";
import { db } from "./store/core/db";

// Both are needed for the first page, and neither needs React to be ready. Their failures are met where they are used.
db.open().catch(() => undefined);
const address = addressOf(location.pathname);
for (const next of address === "/" ? (["/", "/home"] as const) : address ? [address] : []) {
  loadPage(next).catch(() => undefined);
}

const root = document.getElementById("root");
if (!root) throw new Error("The document has no root element.");
createRoot(root).render(
  <Providers>
    <Pages />
  </Providers>,
);
