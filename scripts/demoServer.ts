import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { readUiFile } from "../src/main/platform/browser/uiFiles.ts";
import { BRAND } from "../src/shared/brand.ts";

/** Other programs may hold a few ports, and a system keeps whole ranges to itself. */
const MOST_PORTS = 200;

const addressOf = (port: number) => `http://127.0.0.1:${port}`;

/** Serves a build's pages to this machine alone, as the window gets them; answers their address. */
export async function serveDemo(program: string, port: number): Promise<string> {
  const server = createServer(async ({ url = "/" }, response) => {
    const { status, headers, body } = await readUiFile(join(program, "ui"), addressOf(port) + url);
    response.writeHead(status, headers).end(body);
  });
  server.listen(port, "127.0.0.1");
  await once(server, "listening");
  return addressOf((server.address() as AddressInfo).port);
}

/**
 * The same on the port or on the next free one. A demo that runs already has what was tried out in it: then
 * its address counts.
 */
export async function serveOrFindDemo(
  program: string,
  port: number,
): Promise<{ address: string; isRunning: boolean }> {
  for (let candidate = port; ; candidate += 1) {
    try {
      return { address: await serveDemo(program, candidate), isRunning: false };
    } catch (error) {
      const address = addressOf(candidate);
      if (await isDemo(address)) return { address, isRunning: true };
      if (candidate === port + MOST_PORTS) throw error;
    }
  }
}

async function isDemo(address: string): Promise<boolean> {
  try {
    const page = await fetch(address, { signal: AbortSignal.timeout(1000) });
    return (await page.text()).includes(`<title>${BRAND.nameZh}`);
  } catch {
    return false;
  }
}
