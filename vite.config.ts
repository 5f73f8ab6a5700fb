import { fileURLToPath } from "node:url";
import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";

/** What pages share and the first one doesn't have, by the name of its file. */
const LATER = {
  canvas: /renderer.src.(canvas|assets)/,
  connectors: /renderer.src.connectors/,
  // The packages left are those that read Markdown.
  markdown: /renderer.src.widgets.[Mm]arkdown|node_modules/,
};
/** What it has, and the packages of every page. */
const FIRST =
  /^(?!.*renderer.src.(canvas|assets|connectors|editor|widgets.[Mm]arkdown)).*(src|node_modules.(react|react-dom|scheduler|zustand|lucide-react))[\\/]/;

export default defineConfig({
  root: fileURLToPath(new URL("src/renderer", import.meta.url)),
  base: "./",
  plugins: [react()],
  build: {
    outDir: "../../dist/ui",
    emptyOutDir: true,
    // What pages share comes in one file: some fifty small ones would double the time to the first
    // page. Vite's own loader is left out, so that the boot page needs none of it.
    rolldownOptions: {
      output: {
        codeSplitting: {
          groups: [
            { name: "shared", test: FIRST, minShareCount: 2, priority: 1 },
            ...Object.entries(LATER).map(([name, test]) => ({ name, test, minShareCount: 2 })),
          ],
        },
      },
    },
  },
});
