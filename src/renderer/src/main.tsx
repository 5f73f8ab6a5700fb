import { StrictMode } from "react";
import { createRoot } from "react-dom/client";
import { platformTag } from "./lib/platform.ts";
import { useRoute } from "./lib/router.ts";
import { loadPage } from "./pages/pageTable.ts";

document.documentElement.dataset.platform = platformTag;

// Fetched from here, not by the document: its style sheets would hold back the splash, which stays
// until the first page is there too. A page that can't be fetched says so in its place.
const [{ App }] = await Promise.all([
  import("./App.tsx"),
  loadPage(useRoute.getState().page).catch(() => {}),
]);

const root = document.getElementById("root");
if (root) {
  createRoot(root).render(
    <StrictMode>
      <App />
    </StrictMode>,
  );
}
