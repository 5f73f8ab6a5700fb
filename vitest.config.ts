import react from "@vitejs/plugin-react";
import { defineConfig } from "vitest/config";
import { listeningPool } from "./tests/hangingFiles.ts";

export default defineConfig({
  plugins: [react()],
  test: {
    pool: listeningPool,
    projects: [
      {
        extends: true,
        test: {
          name: "unit",
          include: ["src/**/*.test.{ts,tsx}", "tests/{kill,selfcheck,twoCores}/*.test.ts"],
          testTimeout: 20_000,
          hookTimeout: 30_000,
        },
      },
      {
        extends: true,
        test: {
          name: "window",
          include: ["tests/window/**/*.test.ts"],
          globalSetup: "tests/window/setup.ts",
          testTimeout: 60_000,
          hookTimeout: 60_000,
          expect: { poll: { timeout: 10_000 } },
          // Each worker drives a browser of its own.
          maxWorkers: "60%",
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
