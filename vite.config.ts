import { fileURLToPath } from "node:url";
import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";

const canvas = /renderer.src.(canvas|assets)/;
const notEditorOrCanvas =
  /^(?!.*(renderer.src.(canvas|assets|editor)|codemirror|@lezer|@marijn|crelt|style-mod|w3c-keyname)).*(src|node_modules)/;

export default defineConfig({
  root: fileURLToPath(new URL("src/renderer", import.meta.url)),
  base: "./",
  plugins: [react()],
  build: {
    outDir: "../../dist/ui",
    emptyOutDir: true,
    // What pages share comes in one file: some fifty small ones would double the time to the first
    // page. Vite's own loader is left out, so that the boot page needs none of it; so are the
    // text editor and the canvas, which the first page doesn't have.
    rolldownOptions: {
      output: {
        codeSplitting: {
          groups: [
            { name: "shared", test: notEditorOrCanvas, minShareCount: 2, priority: 1 },
            { name: "canvas", test: canvas, minShareCount: 2 },
          ],
        },
      },
    },
  },
});
