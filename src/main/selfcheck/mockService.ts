import type { IncomingMessage, ServerResponse } from "node:http";
import { type LocalServer, startLocalServer } from "./localServer.ts";

/** "cut" breaks the connection; a record is answered as it is. */
export type MockFault = "cut" | { status: number; body: string };

export interface MockService extends LocalServer {
  /** Every request so far, by its name. */
  calls: string[];
  /** Decides on requests that should go wrong; one that is slow to decide is answered late. */
  fault: (call: string) => MockFault | undefined | Promise<MockFault | undefined>;
}

/** Stands in for an outside service that has its bad days. */
export async function startMockService(
  nameOf: (request: IncomingMessage) => string,
  answer: (request: IncomingMessage, response: ServerResponse) => void | Promise<void>,
  port?: number,
): Promise<MockService> {
  async function respond(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const call = nameOf(request);
    service.calls.push(call);
    const fault = await service.fault(call);
    if (fault === "cut") response.destroy();
    else if (fault) response.writeHead(fault.status).end(fault.body);
    else await answer(request, response);
  }

  const server = await startLocalServer((request, response) => {
    respond(request, response).catch((error: unknown) => {
      if (!response.headersSent) response.writeHead(500);
      response.end(String(error));
    });
  }, port);
  const service: MockService = { ...server, calls: [], fault: () => undefined };
  return service;
}
