import { RequestFailure } from "../../base/httpFailure.ts";
import { withoutPictureData } from "../../base/withoutPictureData.ts";
import { END_MARK, eventData, type LlmReply, readPiece, readReply } from "./completion.ts";
import { answerReader, withoutThoughts } from "./thoughts.ts";

/**
 * Reads a streamed answer, or a whole one of a server that can't stream. It ends after `longest`
 * characters, its pictures' data not counted.
 */
export async function readAnswer(
  pieces: Iterable<Uint8Array> | AsyncIterable<Uint8Array>,
  longest = Number.POSITIVE_INFINITY,
  onPiece = (_piece: string) => {},
): Promise<LlmReply> {
  const answer = answerReader();
  const reply: LlmReply = { text: "", isCutOff: false };
  const countedIn = withoutPictureData();
  let room = longest;
  function passOn(given: string): void {
    room -= countedIn(given).length;
    const piece = room < 0 ? given.slice(0, room) : given;
    if (room < 0) reply.isEndless = true;
    if (!piece) return;
    reply.text += piece;
    onPiece(piece);
  }

  let isStream = false;
  let hasEnd = false;
  let unstreamed = "";
  for await (const line of linesIn(untilBroken(pieces, () => hasEnd))) {
    const data = eventData(line);
    if (data === undefined) {
      if (!isStream) unstreamed += `${line}\n`;
      continue;
    }
    isStream = true;
    const { text, isCutOff, refusal, isEnd } = readPiece(data);
    reply.isCutOff ||= isCutOff;
    if (refusal) reply.refusal = refusal;
    hasEnd ||= isEnd;
    passOn(answer.take(text));
    if (reply.isEndless) return reply;
  }
  if (isStream) {
    passOn(answer.end());
    reply.text = withoutThoughts(reply.text);
    // A relay that lost the model closes the stream as if all were said.
    const isDropped = !hasEnd && !reply.isCutOff && reply.text.trim() !== "";
    if (isDropped) return { ...reply, isCutOff: true, isDropped };
  } else {
    const { text, ...end } = readReply(unstreamed);
    Object.assign(reply, end);
    passOn(text);
  }
  return reply;
}

/** Some relays break the connection off behind the answer's end: nothing is missing then. */
async function* untilBroken(
  pieces: Iterable<Uint8Array> | AsyncIterable<Uint8Array>,
  hasEnd: () => boolean,
): AsyncGenerator<Uint8Array> {
  try {
    yield* pieces;
  } catch (error) {
    if (!hasEnd() || !(error instanceof RequestFailure)) throw error;
  }
}

/** Each line as soon as it is complete. An event without its line end is dropped, but for the end mark. */
async function* linesIn(
  pieces: Iterable<Uint8Array> | AsyncIterable<Uint8Array>,
): AsyncGenerator<string> {
  const decoder = new TextDecoder();
  let rest = "";
  for await (const bytes of pieces) {
    const [end = "", ...lines] = decoder.decode(bytes, { stream: true }).split("\n");
    rest += end;
    for (const line of lines) {
      yield rest;
      rest = line;
    }
  }
  const data = eventData(rest);
  if (data === undefined || data.trim() === END_MARK) yield rest;
}
