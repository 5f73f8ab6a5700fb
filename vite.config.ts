import { fileURLToPath } from "node:url";
import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";

const inRenderer = (path: string) =>
  fileURLToPath(new URL(`src/renderer/${path}`, import.meta.url));

export default defineConfig({
  root: inRenderer(""),
  base: "./",
  plugins: [react()],
  build: {
    outDir: "../../dist/ui",
    emptyOutDir: true,
    // Its help for old browsers would make the boot page wait for all the rest.
    modulePreload: { polyfill: false },
    // The files come from the disk, and only the first one has somebody waiting.
    chunkSizeWarningLimit: Number.POSITIVE_INFINITY,
    rolldownOptions: {
      input: [inRenderer("index.html"), inRenderer("src/main.tsx")],
      output: {
        codeSplitting: {
          // A few files: some fifty small ones would double the time to a page.
          groups: [
            // The boot page needs this alone, to fetch the rest.
            { name: "loader", test: /vite.preload-helper/ },
            // What `main.tsx` imports: the shell and the first page.
            { name: "main", tags: ["$initial"], test: /^(?!.*index\.html)/ },
            { name: "shared", minShareCount: 2 },
          ],
        },
      },
    },
  },
});
