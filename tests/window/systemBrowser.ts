import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

/** Stands in for the system browser, for an application that is started with its `env`. */
export function systemBrowser() {
  const folder = mkdtempSync(join(tmpdir(), "砚羽 浏览器-"));
  const log = join(folder, "opened");
  writeFileSync(log, "");
  const install = (script: string) =>
    writeFileSync(join(folder, "xdg-open"), `#!/bin/sh\n${script}\n`, { mode: 0o755 });
  const repair = () => install(`echo "$1" >> '${log}'`);
  repair();
  return {
    /** The test's own files may lie there too. */
    folder,
    env: { PATH: `${folder}:${process.env.PATH}` },
    /** The addresses that it was given, each on a line. */
    opened: () => readFileSync(log, "utf8"),
    breakDown: () => install("exit 3"),
    repair,
    remove: () => rmSync(folder, { recursive: true, force: true, maxRetries: 20 }),
  };
}
