import { fileURLToPath } from "node:url";
import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";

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
          groups: [{ name: "shared", test: /src|node_modules/, minShareCount: 2 }],
        },
      },
    },
  },
});
