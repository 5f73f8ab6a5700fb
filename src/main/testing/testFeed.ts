import type { IncomingHttpHeaders } from "node:http";
import { onTestFinished } from "vitest";
import { startLocalServer } from "../selfcheck/localServer.ts";

export interface TestFeed {
  origin: string;
  /** Answers by path and query: a number is a status, "cut" breaks the connection, a text goes
   * out as it is and anything else as JSON; a promise is waited for. Other addresses answer 404. */
  answers: Record<string, unknown>;
  requests: { url: string; headers: IncomingHttpHeaders }[];
}

/** A web server of the test's own, closed after it. */
export async function startTestFeed(answers: Record<string, unknown> = {}): Promise<TestFeed> {
  const requests: TestFeed["requests"] = [];
  const server = await startLocalServer(async (request, response) => {
    const url = request.url ?? "";
    requests.push({ url, headers: request.headers });
    const answer = (await feed.answers[url]) ?? 404;
    if (answer === "cut") response.destroy();
    else if (typeof answer === "number") response.writeHead(answer).end();
    else response.end(typeof answer === "string" ? answer : JSON.stringify(answer));
  });
  onTestFinished(server.close);
  const feed = { origin: server.origin, answers, requests };
  return feed;
}
