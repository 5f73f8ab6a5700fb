import { createHash } from "node:crypto";
import { closeSync, constants, openSync, statSync } from "node:fs";
import { createServer } from "node:net";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";

/** Flags of the file system that Node has no names for: the file is open for one process only. */
const EXCLUSIVE = process.platform === "win32" ? 0x10000000 : 0x20 | constants.O_NONBLOCK;

/** A virus scanner that looks at the file isn't another window of ours. */
const SCAN_PATIENCE_MS = 300;

/** A program takes two locks: one on the folder's files, one as long as its window is open. */
type Part = "" | "-window";

/**
 * Takes a folder for this process alone and answers how to drop it; null when another process has it.
 * The system itself holds the lock and drops it when the process ends in whatever way, so no lock is
 * ever left behind. One that ends in order drops it first: a search for a server may hold it up for
 * seconds.
 */
export async function lockFolder(folder: string, part: Part = ""): Promise<(() => void) | null> {
  let release = await (process.platform === "linux" ? lockByName : lockByFile)(folder, part);
  if (!release) return null;
  const drop = () => {
    release?.();
    release = null;
  };
  process.once("exit", drop);
  return drop;
}

/** An abstract socket: a name that only one process can hold. Nobody can talk to it. */
function lockByName(folder: string, part: Part): Promise<(() => void) | null> {
  const { dev, ino } = statSync(folder, { bigint: true });
  const name = createHash("sha256")
    .update(`${process.getuid?.()} ${dev} ${ino}${part}`)
    .digest("hex");
  return new Promise((resolve, reject) => {
    const holder = createServer((visitor) => visitor.destroy());
    holder.on("error", (error: NodeJS.ErrnoException) => {
      if (error.code === "EADDRINUSE") resolve(null);
      else reject(error);
    });
    holder.listen(`\0inkwren-${name}`, () => resolve(() => holder.close()));
    holder.unref();
  });
}

async function lockByFile(folder: string, part: Part): Promise<(() => void) | null> {
  const giveUpAt = performance.now() + SCAN_PATIENCE_MS;
  for (;;) {
    try {
      const flags = constants.O_RDWR | constants.O_CREAT | EXCLUSIVE;
      const file = openSync(join(folder, `running${part}.lock`), flags);
      return () => closeSync(file);
    } catch (error) {
      const code = (error as NodeJS.ErrnoException).code ?? "";
      if (!["EAGAIN", "EWOULDBLOCK", "EBUSY"].includes(code)) throw error;
      if (performance.now() >= giveUpAt) return null;
      await pause(10);
    }
  }
}
