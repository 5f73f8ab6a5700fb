import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { readUiFile } from "../src/main/platform/browser/uiFiles.ts";

/** Serves a build's pages to this machine alone, as the window gets them; answers their address. */
export async function serveDemo(program: string, port: number): Promise<string> {
  const server = createServer(async ({ url = "/" }, response) => {
    const { status, headers, body } = await readUiFile(
      join(program, "ui"),
      `http://127.0.0.1${url}`,
    );
    response.writeHead(status, headers).end(body);
  });
  server.listen(port, "127.0.0.1");
  await once(server, "listening");
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
}
