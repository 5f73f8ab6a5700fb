import { spawn } from "node:child_process";
import { mkdtempSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import type { Project } from "../../src/shared/types/project.ts";
import type { Session } from "../../src/shared/types/session.ts";
import type { AppSettings } from "../../src/shared/types/settings.ts";
import { bundled } from "../bundled.ts";

const LONGEST_LIFE_MS = 60;

/** Kills the core again and again while it writes; fails when a file holds anything but the last or last but one state. */
export async function killTrial(rounds: number): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), "inkwren-kill-"));
  try {
    const writer = await bundled(new URL("writer.ts", import.meta.url), join(folder, "writer.mjs"));
    const root = join(folder, "root");
    for (let round = 1; round <= rounds; round += 1) {
      const last = await writeUntilKilled(writer, root);
      for (const [file, found] of Object.entries(storedStates(root))) {
        if (found !== last && found !== last - 1) {
          throw new Error(`round ${round}: ${file} holds state ${found}, the last was ${last}`);
        }
      }
    }
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}

/** The number of the state that was being written when the core died. */
async function writeUntilKilled(writer: string, root: string): Promise<number> {
  const core = spawn(process.execPath, [writer, root], { stdio: ["ignore", "pipe", "inherit"] });
  let output = "";
  const closed = new Promise((resolve) => core.once("close", resolve));
  await new Promise<void>((resolve, reject) => {
    core.stdout.on("data", (text) => {
      output += text;
      // The first state is written whole before the killing begins.
      if (output.split("\n").length > 2) resolve();
    });
    core.once("close", () => reject(new Error("the core ended by itself")));
  });
  await pause(Math.random() * LONGEST_LIFE_MS);
  core.kill("SIGKILL");
  await closed;
  return Number(output.trim().split("\n").at(-1));
}

function storedStates(root: string): Record<string, number> {
  const [project = "", ...others] = readdirSync(join(root, "projects")).filter((name) =>
    name.endsWith(".json"),
  );
  if (others.length > 0) throw new Error("a project was lost and made again");
  const read = <T>(...path: string[]): T =>
    JSON.parse(readFileSync(join(root, ...path), "utf8")) as T;
  return {
    [project]: Number(read<Project>("projects", project).premise),
    "sessions.json": Number(read<Session[]>("data", "sessions.json")[0]?.title),
    "settings.json": Number(read<AppSettings>("data", "settings.json").profileName),
  };
}
