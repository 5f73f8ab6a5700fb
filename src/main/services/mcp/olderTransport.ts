import type { McpServerConfig } from "../../../shared/types/mcp.ts";
import { fetchStream } from "../../base/http.ts";

export const OLDER_TRANSPORT =
  "这个服务器只支持旧版的 SSE 传输，砚羽连接不了。请改用它的 Streamable HTTP 地址（通常以 /mcp 结尾）。";

/** How such a server refuses a request that it expects elsewhere. */
const REFUSALS = [400, 404, 405];
const PATIENCE_MS = 5000;
const LONGEST_GREETING = 2000;

/** Whether a server that refused a request wants to be asked for a stream first, which then names the
 * address for requests. */
export async function speaksOlderTransport(
  { url = "", headers }: McpServerConfig,
  refusal: number,
): Promise<boolean> {
  if (!REFUSALS.includes(refusal)) return false;
  let greeting = "";
  try {
    const request = { headers: { ...headers, accept: "text/event-stream" } };
    const { pieces } = await fetchStream(url, () => PATIENCE_MS, request);
    for await (const piece of pieces) {
      greeting += Buffer.from(piece).toString("latin1");
      if (greeting.includes("endpoint") || greeting.length > LONGEST_GREETING) break;
    }
  } catch {
    // The refusal is the failure to tell.
  }
  return /^event: ?endpoint/m.test(greeting);
}
