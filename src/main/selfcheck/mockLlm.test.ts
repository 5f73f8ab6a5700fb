/*
 * Checks the choice of canned replies directly through decideReply, and the server's behaviour
 * over real HTTP. The HTTP tests go through post, which starts a fresh server and leaves it in a
 * shared variable, so that a test can send it further requests and the hook can close it
 * afterwards.
 */
import { afterEach, expect, test } from "vitest";
import { type MockLlm, type MockLlmOptions, startMockLlm } from "./mockLlm.ts";
import { decideReply } from "./mockReplies.ts";

let mock: MockLlm;
// The table tests start no server, hence the optional call.
afterEach(() => mock?.close());

/**
 * Call it once in a test: a second call overwrites the variable, and the first server would stay
 * open.
 */
async function post(body: unknown, options?: MockLlmOptions): Promise<Response> {
  mock = await startMockLlm(options);
  return fetch(`${mock.baseUrl}/chat/completions`, { method: "POST", body: JSON.stringify(body) });
}

const system = (content: string) => ({ role: "system", content });
const user = (content: string) => ({ role: "user", content });

// Each row gives a title, the messages and how the reply must start. "constructor" guards against
// a lookup that finds inherited properties, and the unquoted word chapters in the last row matches
// no sign.
test.each([
  ["a marker beats the keys", [system('{"shots"}'), user("SMOKE_KIND=outline")], '{"volumes":'],
  [
    "a capital letter is no marker",
    [system('{"entries"}'), user("SMOKE_KIND=Outline")],
    '{"entries":',
  ],
  [
    "a marker that names no kind",
    [system('{"entries"}'), user("SMOKE_KIND=constructor")],
    "好的，",
  ],
  ["shots before scenes and characters", [system('"characters" "scenes" "shots"')], '{"shots":'],
  ["foreshadows before all", [system('"shots" "foreshadows"')], '{"summary":'],
  ["review words", [system("评分维度；正文")], '{"score":82,'],
  ["only the first system message", [system("chapters"), system('"volumes"')], "好的，"],
])("chooses a reply: %s", (_, messages, start) => {
  expect(decideReply(messages).startsWith(start)).toBe(true);
});

test("the draft has the length that the self-check counts on", () => {
  const draft = decideReply([system("成稿")]);
  // The 161 characters are 132 Han characters, 23 punctuation marks and the six line breaks
  // between four paragraphs.
  expect([draft.length, draft.match(/\p{Script=Han}/gu)?.length]).toEqual([161, 132]);
});

test("answers plainly, and with an error to a body that is no request", async () => {
  const response = await post({});
  expect(await response.json()).toEqual({
    choices: [{ message: { role: "assistant", content: decideReply([]) } }],
  });
  // A GET has an empty body, which JSON.parse rejects.
  expect((await fetch(mock.baseUrl)).status).toBe(500);
});

test("streams a reply in three pieces", async () => {
  const events = (await (await post({ stream: true })).text()).split("\n\n");
  expect(events.pop()).toBe("");
  expect(events.pop()).toBe("data: [DONE]");
  const pieces = events.map((event) => JSON.parse(event.slice(6)).choices[0].delta.content);
  // The chat reply has 22 characters; a third rounded up is 8, which leaves 6 for the last piece.
  expect(pieces.map((piece) => piece.length)).toEqual([8, 8, 6]);
  expect(pieces.join("")).toBe(decideReply([]));
});

test("gives replies and failures of the caller's own", async () => {
  const reply = ({ body }: { body: Record<string, unknown> }) =>
    body.model === "bad" ? { status: 429, body: "slow down" } : "own";
  const refused = await post({ model: "bad" }, { reply });
  expect([refused.status, await refused.text()]).toEqual([429, "slow down"]);
  const answered = await fetch(mock.baseUrl, { method: "POST", body: "{}" });
  expect(await answered.text()).toContain('"own"');
});
