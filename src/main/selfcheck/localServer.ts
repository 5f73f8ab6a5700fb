import { createServer, type RequestListener, type Server } from "node:http";
import type { AddressInfo } from "node:net";

export interface LocalServer {
  server: Server;
  /** Without a path and a trailing slash. */
  origin: string;
  /** Ends at once, connections that a client keeps open included. */
  close(): Promise<void>;
}

/** An HTTP server that only this machine reaches, on a free port unless one is given. */
export async function startLocalServer(
  listener: RequestListener,
  wantedPort = 0,
): Promise<LocalServer> {
  const server = createServer(listener);
  await new Promise<void>((resolve, reject) => {
    server.once("error", reject);
    server.listen(wantedPort, "127.0.0.1", resolve);
  });
  const { port } = server.address() as AddressInfo;
  return {
    server,
    origin: `http://127.0.0.1:${port}`,
    close: () =>
      new Promise((resolve) => {
        server.close(() => resolve());
        server.closeAllConnections();
      }),
  };
}
