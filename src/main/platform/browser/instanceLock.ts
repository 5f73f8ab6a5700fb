import { createHash } from "node:crypto";
import { closeSync, constants, openSync, statSync } from "node:fs";
import { createServer } from "node:net";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";

/** Flags of the file system that Node has no names for: the file is open for one process only. */
const EXCLUSIVE = process.platform === "win32" ? 0x10000000 : 0x20 | constants.O_NONBLOCK;

/** A virus scanner that looks at the file isn't another window of ours. */
const SCAN_PATIENCE_MS = 300;

/**
 * Takes a folder for this process alone; false when another one has it. The system itself holds
 * the lock and drops it when the process ends in whatever way, so no lock is ever left behind.
 * One that ends in order drops it first: a search for a server may hold it up for seconds.
 */
export function lockFolder(folder: string): Promise<boolean> {
  return process.platform === "linux" ? lockByName(folder) : lockByFile(folder);
}

/** An abstract socket: a name that only one process can hold. Nobody can talk to it. */
function lockByName(folder: string): Promise<boolean> {
  const { dev, ino } = statSync(folder, { bigint: true });
  const name = createHash("sha256").update(`${process.getuid?.()} ${dev} ${ino}`).digest("hex");
  return new Promise((resolve, reject) => {
    const holder = createServer((visitor) => visitor.destroy());
    holder.on("error", (error: NodeJS.ErrnoException) => {
      if (error.code === "EADDRINUSE") resolve(false);
      else reject(error);
    });
    holder.listen(`\0inkwren-${name}`, () => resolve(true));
    holder.unref();
    process.once("exit", () => holder.close());
  });
}

async function lockByFile(folder: string): Promise<boolean> {
  const giveUpAt = performance.now() + SCAN_PATIENCE_MS;
  for (;;) {
    try {
      const flags = constants.O_RDWR | constants.O_CREAT | EXCLUSIVE;
      const file = openSync(join(folder, "running.lock"), flags);
      process.once("exit", () => closeSync(file));
      return true;
    } catch (error) {
      const code = (error as NodeJS.ErrnoException).code ?? "";
      if (!["EAGAIN", "EWOULDBLOCK", "EBUSY"].includes(code)) throw error;
      if (performance.now() >= giveUpAt) return false;
      await pause(10);
    }
  }
}
