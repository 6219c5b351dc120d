import { createRoot } from "react-dom/client";
import { Pages } from "./pages/pages";
import { Providers } from "./shell/start/providers";
import "./shell/look/style.css";

const root = document.getElementById("root");
if (!root) throw new Error("The document has no root element.");
createRoot(root).render(
  <Providers>
    <Pages />
  </Providers>,
);
