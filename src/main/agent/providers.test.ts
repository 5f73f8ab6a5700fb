import { expect, test, vi } from "vitest";
import type { ProviderConfig } from "../../shared/types/settings.ts";
import type { MockReply, MockRequest } from "../selfcheck/mockLlm.ts";
import { testProvider } from "../services/models/connectionCheck.ts";
import { getSettingsSync, setSettings } from "../services/settings/settings.ts";
import { startTestChat } from "./chat/testChat.ts";
import { chapterOf, startTestBed, storeProject, volumeOf } from "./testBed.ts";

type Body = MockRequest["body"];

interface Provider {
  /** Its words for a request that it doesn't take. */
  refuses?: (body: Body) => string | false | undefined;
  setUp?: Partial<ProviderConfig>;
}

const tokensOf = ({ max_tokens, max_completion_tokens }: Body) =>
  Number(max_tokens ?? max_completion_tokens ?? 0);

const PROVIDERS: Record<string, Provider> = {
  "takes everything": {},
  "is a runner on this machine without a key": { setUp: { apiKey: "" } },
  "reasons, and names its parameters otherwise": {
    refuses: (body) =>
      (body.max_tokens !== undefined &&
        "Unsupported parameter: 'max_tokens'. Use 'max_completion_tokens' instead.") ||
      (body.temperature !== undefined &&
        "Unsupported value: 'temperature' does not support this with this model."),
  },
  "writes short replies, but not too short ones": {
    refuses: (body) =>
      (tokensOf(body) > 2048 && "Invalid max_tokens value, the valid range is [16, 2048]") ||
      (tokensOf(body) < 16 && "max_tokens: integer below minimum value"),
  },
  "only streams": {
    refuses: ({ stream }) => !stream && "This model only supports stream mode",
  },
  "knows neither streams nor tools nor JSON mode": {
    refuses: (body) =>
      (body.stream === true && "streaming is not supported") ||
      (body.tools !== undefined && "tools: extra inputs are not permitted") ||
      (body.response_format !== undefined && "response_format: unknown field"),
  },
};

function answerTo({ body, messages }: MockRequest): MockReply | undefined {
  const args = { type: "text", title: "雨夜" };
  if (body.tools) return { calls: [{ name: "create_node", args }] };
  const isForCanvas = messages[0]?.content.includes("画布");
  return isForCanvas ? JSON.stringify({ ops: [{ op: "create_node", ...args }] }) : undefined;
}

test.each(Object.entries(PROVIDERS))(
  "a provider that %s answers with the settings of the first day",
  async (_, { refuses, setUp }) => {
    vi.spyOn(console, "warn").mockImplementation(() => {});
    const bed = await startTestBed((request) => {
      const message = refuses?.(request.body);
      const refusal = { status: 400, body: JSON.stringify({ error: { message } }) };
      return message ? refusal : answerTo(request);
    });
    const [channel] = getSettingsSync().providers.map((each) => ({ ...each, ...setUp }));
    if (!channel) throw new Error("no channel");
    setSettings({ providers: [channel] });
    expect(await testProvider(channel)).toMatchObject({ ok: true });

    const chat = await startTestChat(bed);
    await chat.say("在吗");
    expect((await chat.stored()).messages.at(-1)).not.toHaveProperty("error");

    const chapter = chapterOf("a", { content: "雨落在旧城的屋檐上。".repeat(20) });
    const { id: projectId } = await storeProject("novel", { volumes: [volumeOf("v", [chapter])] });
    const review = await bed.run({ kind: "chapter-review", projectId, targetId: "a" });
    expect(review.result).toMatchObject({ ok: true, review: { score: 82 } });
    const { id: newWork } = await storeProject("novel");
    expect((await bed.run({ kind: "outline", projectId: newWork })).result.ok).toBe(true);

    const canvas = { nodes: [], edges: [], viewport: { x: 0, y: 0, zoom: 1 } };
    const wish = { projectId, message: "新建一个文本节点", canvas };
    expect((await bed.core.invoke("canvas.chat", wish)).ops).toHaveLength(1);
  },
);
