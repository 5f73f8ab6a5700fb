import "./styles/base.css";
import { StrictMode } from "react";
import { createRoot } from "react-dom/client";
import { App } from "./App.tsx";
import { connect } from "./api/connect.ts";
import { platformTag } from "./browser/platform.ts";
import { PAGE_PARTS } from "./shell/pageTable.ts";
import { useRoute } from "./shell/router.ts";
import { watchLeaving } from "./stores/projects/leaving.ts";
import { loadOnce } from "./widgets/useLoaded.ts";

document.documentElement.dataset.platform = platformTag;
await connect();
watchLeaving();

// The splash stays until the first page is there too. One that can't be fetched says so in its place.
await loadOnce(PAGE_PARTS[useRoute.getState().page]).catch(() => {});

const root = document.getElementById("root");
if (root) {
  createRoot(root).render(
    <StrictMode>
      <App />
    </StrictMode>,
  );
}
