import { CALL_FAILED } from "../../../shared/canvas/callFailed.ts";
import { CANVAS_TEXT_LIMIT, MAX_CANVAS_OPS } from "../../../shared/canvas/limits.ts";
import { operationsDone } from "../../../shared/canvas/operationsDone.ts";
import { reachOf } from "../../../shared/canvas/reach.ts";
import { HISTORY_REFUSED } from "../../../shared/chatMessages.ts";
import { messageOf } from "../../../shared/messageOf.ts";
import { MODEL_FAILURES } from "../../../shared/modelRemedies.ts";
import { spokenRefusal } from "../../../shared/spokenRefusal.ts";
import type {
  CanvasChatRequest,
  CanvasChatResult,
  CanvasChatTurn,
  CanvasOp,
} from "../../../shared/types/canvas.ts";
import type { LlmMessage } from "../../services/models/llm.ts";
import { getProjectSync } from "../../services/projects/projects.ts";
import { isTextRefused } from "../chat/askForReply.ts";
import { HISTORY_MISSING } from "../chat/chatPrompt.ts";
import { beginsAnew } from "../jsonStep.ts";
import { parseCanvasPayload } from "./jsonAnswer.ts";
import {
  type Asking,
  askForCalls,
  askForJson,
  type JsonReply,
  type ReplyEnd,
  type ToolAttempt,
} from "./modelAccess.ts";
import { buildCanvasSystemPrompt } from "./prompt.ts";
import { isRepeated, isSameAim } from "./repeats.ts";
import { clampText, sanitizeCanvasOps } from "./sanitizeOps.ts";
import { summarizeCanvas, summarizeProject } from "./summaries.ts";

const HISTORY_LIMIT = 8;

const ONLY_JSON =
  '请严格只输出一个合法 JSON 对象：{"reply": "...", "ops": [...]}，不要任何解释或代码块标记。';
const GO_ON =
  "上面的回复在这里断了，其中的 ops 都已经生效。请接着做完还缺的部分：只输出其余的 ops，不要重复已有的；如果已经做完，ops 返回空数组。";

const SERVERS_LIMIT = "模型的回复达到了它自己的单次输出上限，没有写完一个操作；可更换模型后重试。";
const NOT_GONE_ON = "模型没有接着写下去，可以接着说「继续」。";
const SELECTED_TOO = "选中的卡片的正文也一起发出了；要说的不是它时，请先取消选中，再说一次。";
/** Some models stop after each operation. */
const MOST_REPLIES = 10;
const TOO_SLOW = "模型每次只写出一点，先做到这里，可以接着说「继续」。";
const TOO_MANY = `一次最多 ${MAX_CANVAS_OPS} 个操作，其余的还没有做，可以接着说「继续」。`;

/** What a model may say in place of an empty list. */
const SAYS_DONE =
  /^[^\n]{0,40}(?:(?<![未有])(?:已|全部|都)[^\n，。]{0,8}(?:完成|完毕|做完|建好|生成)了?(?:[。，！]|$)|没有(?:其余|更多|需要|缺)|无需)|^(?:all )?done\b/i;

/** One reply of the model. */
interface Answer extends CanvasChatResult {
  /** There was more to come. */
  isUnfinished: boolean;
  /** Why the model refused to write that. */
  refusal?: string;
}

/**
 * Turns a sentence into operations on the canvas, which the page applies. The model gets the canvas
 * tools first, and is asked for JSON when it doesn't use them, and for what is missing when its reply is
 * cut off. Its failures are replies too.
 */
export async function runCanvasChat(
  request: CanvasChatRequest,
  signal?: AbortSignal,
): Promise<CanvasChatResult> {
  const message = request.message.trim();
  if (!message) {
    return failed("请告诉我你想在画布上做什么，例如「新建 6 个分镜节点，按场分组」。");
  }
  if (message.length > CANVAS_TEXT_LIMIT) {
    return failed("指令太长（超过 2000 字），请精简后再发。");
  }
  const material = {
    canvasSummary: summarizeCanvas(request.canvas, message),
    projectSummary: summarizeProject(getProjectSync(request.projectId)),
    reach: reachOf(request.canvas.nodes),
  };
  const missing = request.lacksHistory ? `\n\n${HISTORY_MISSING}` : "";
  const asking: Asking = { model: request.model?.trim() || undefined, signal };
  const promptFor = (toolsMode: boolean, wish = message): LlmMessage[] => [
    { role: "system", content: buildCanvasSystemPrompt({ ...material, toolsMode }) + missing },
    ...normalizeHistory(request.history),
    { role: "user", content: wish },
  ];
  const ask = async (messages: LlmMessage[]) => readJsonAnswer(await askForJson(messages, asking));
  const askFurther = async (...further: LlmMessage[]) => {
    const reply = await askForJson([...promptFor(false), ...further], asking);
    return readJsonAnswer(reply) ?? readWords(reply.text);
  };

  try {
    const answer =
      toolAnswer(await askForCalls(promptFor(true), asking)) ??
      unlessEmpty(await ask(promptFor(false))) ??
      // Some servers refuse two messages of one role in a row.
      unlessEmpty(await ask(promptFor(false, `${message}\n\n${ONLY_JSON}`)));
    if (answer) {
      const { shortfall, ...done } = await askOn(answer, askFurther);
      const notes = [shortfall, request.lacksHistory && HISTORY_REFUSED].filter(Boolean);
      return { ...done, ...(notes.length > 0 && { shortfall: notes.join("\n") }) };
    }
  } catch (error) {
    const reason = messageOf(error);
    console.error(`[canvas] ${CALL_FAILED}${reason}`);
    if (!isTextRefused(error)) return failed(`${CALL_FAILED}${reason}`);
    const isAboutCard = request.canvas.nodes.some(({ isSelected, text }) => isSelected && text);
    const reply = `${CALL_FAILED}${reason}${isAboutCard ? SELECTED_TOO : ""}`;
    return { ...failed(reply), isTextRefused: true };
  }
  return failed(
    "模型这次没有返回可执行的画布指令。可以换个说法，例如「在画布中央新建 3 个分镜节点」。",
  );
}

export function failed(reply: string): CanvasChatResult {
  return { reply, ops: [], hasFailed: true };
}

function answerOf(
  said: string,
  written: readonly unknown[],
  { isCutOff = false, isDropped, isServersLimit, refusal }: ReplyEnd,
): Answer {
  const ops = sanitizeCanvasOps(written);
  if (ops.length === 0 && isCutOff && !isDropped) {
    const limit = isServersLimit ? SERVERS_LIMIT : MODEL_FAILURES.cutOffOperation.sentence;
    throw new Error(refusal ?? limit);
  }
  return {
    reply: said.trim() || (ops.length > 0 ? operationsDone(ops.length) : ""),
    ops,
    isUnfinished: isCutOff || written.length > MAX_CANVAS_OPS,
    refusal,
  };
}

/** Null without an operation that counts: words alone are no answer here. */
function toolAnswer(attempt: ToolAttempt | null): Answer | null {
  const answer = attempt && answerOf(attempt.reply, attempt.ops, attempt);
  return answer && answer.ops.length > 0 ? { ...answer, toolCalls: attempt.toolCalls } : null;
}

/** Null for a reply that isn't JSON. */
function readJsonAnswer({ text, isCutOff, ...end }: JsonReply): Answer | null {
  const payload = parseCanvasPayload(text);
  if (!payload && (!isCutOff || end.isDropped)) return null;
  // A server may call a reply cut off that is whole, and the other way round.
  const answer = answerOf(payload?.reply ?? "", payload?.ops ?? [], {
    ...end,
    isCutOff: payload ? payload.isCutOff : isCutOff,
  });
  return { ...answer, toolCalls: answer.ops.map((op) => ({ name: op.op, args: { ...op } })) };
}

/** Words in place of the rest. */
function readWords(said: string): Answer {
  if (!SAYS_DONE.test(said.trim())) throw new Error(spokenRefusal(said) ?? NOT_GONE_ON);
  return { reply: "", ops: [], isUnfinished: false };
}

/** Neither a word nor an operation is no answer to an instruction. */
function unlessEmpty(answer: Answer | null): Answer | null {
  return answer?.reply ? answer : null;
}

/** Asks for the rest of an answer that was cut off, as long as the model goes on with it. */
async function askOn(
  first: Answer,
  askFurther: (...further: LlmMessage[]) => Promise<Answer>,
): Promise<CanvasChatResult> {
  const answers = [first];
  const ops = newOps(first, []);
  let { isUnfinished, refusal: failure = "" } = first;
  const hasRoom = () => ops.length < MAX_CANVAS_OPS;
  while (isUnfinished && !failure && hasRoom() && answers.length < MOST_REPLIES) {
    try {
      const done = JSON.stringify({ reply: "", ops });
      const next = await askFurther(
        { role: "assistant", content: done },
        { role: "user", content: GO_ON },
      );
      answers.push(next);
      const isAnew = beginsAnew(next.ops, ops, isSameAim);
      const isKnown = (op: CanvasOp) => isAnew && ops.some((each) => isSameAim(op, each));
      const added = newOps(next, ops).filter((op) => !isKnown(op));
      const isStuck = added.length === 0 || isAnew;
      ops.push(...added);
      ({ isUnfinished, refusal: failure = isUnfinished && isStuck ? NOT_GONE_ON : "" } = next);
    } catch (error) {
      failure = messageOf(error);
    }
  }
  if (isUnfinished && hasRoom()) failure ||= TOO_SLOW;
  const isTooMuch = isUnfinished || ops.length > MAX_CANVAS_OPS;
  const shortfall = failure ? `没有做完：${failure}` : isTooMuch ? TOO_MANY : "";
  const counted = ops.slice(0, MAX_CANVAS_OPS);
  return {
    // What the model says of all it wanted to do is true only if it wrote all at once.
    reply: answers.length > 1 || shortfall ? operationsDone(counted.length) : first.reply,
    ops: counted,
    toolCalls: answers.flatMap(({ toolCalls = [] }) => toolCalls),
    ...(shortfall && { shortfall }),
  };
}

/** Without those that repeat earlier ones. What a finished answer says twice is meant so. */
function newOps({ ops, isUnfinished }: Answer, earlier: readonly CanvasOp[]): CanvasOp[] {
  const added: CanvasOp[] = [];
  for (const op of ops) {
    if (!isRepeated(op, isUnfinished ? [...earlier, ...added] : earlier)) added.push(op);
  }
  return added;
}

function normalizeHistory(history: readonly CanvasChatTurn[] = []): LlmMessage[] {
  return history
    .slice(-HISTORY_LIMIT)
    .map(({ role, content }) => ({ role, content: clampText(content) ?? "" }))
    .filter(({ content }) => content.trim());
}
