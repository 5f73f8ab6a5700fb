import "./styles/base.css";
import { StrictMode } from "react";
import { createRoot } from "react-dom/client";
import { App } from "./App.tsx";
import { connect } from "./api/connect.ts";
import { copyPlainly } from "./browser/copyPlainly.ts";
import { platformTag } from "./browser/platform.ts";
import { PAGE_PARTS } from "./shell/pageTable.ts";
import { useRoute } from "./shell/router.ts";
import { watchLeaving } from "./stores/projects/leaving.ts";
import { openTyped } from "./stores/typed/openTyped.ts";
import { loadOnce } from "./widgets/useLoaded.ts";

document.documentElement.dataset.platform = platformTag;
document.addEventListener("copy", copyPlainly);

/** What the pages share takes longer to read than any page: it comes while the first one is looked at. */
const READ_AHEAD_MS = 300;

// Not at the module's top level: what it waits for may need this module's file.
async function start() {
  await connect();
  await openTyped();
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
  setTimeout(() => loadOnce(PAGE_PARTS.workbench).catch(() => {}), READ_AHEAD_MS);
}

void start();
