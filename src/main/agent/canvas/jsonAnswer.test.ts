import { expect, test } from "vitest";
import { parseCanvasPayload } from "./jsonAnswer.ts";

const MOVE = '{"op":"move_node","nodeId":"a{","x":1,"y":2}';
const move = JSON.parse(MOVE);

test.each<[string, string, ReturnType<typeof parseCanvasPayload>]>([
  ["the object asked for", `\uFEFF{"reply":"好","ops":[${MOVE}]}`, { reply: "好", ops: [move] }],
  ["other names", `{"ops":null,"actions":[${MOVE}],"say":"好"}`, { reply: "好", ops: [move] }],
  ["a bare list", `[${MOVE}]`, { reply: "", ops: [move] }],
  ["words around it", `好的：\n{"reply":"好"} 就这样}`, { reply: "好", ops: [] }],
  ["a fenced block", `如下\n\`\`\`json\n{"reply":"好"}\n\`\`\``, { reply: "好", ops: [] }],
  ["commas and curly quotes", `{“reply”:"好","ops":[${MOVE},],}`, { reply: "好", ops: [move] }],
  [
    "quotes in a text",
    `{"reply":"“灯”改成"船"了","ops":[${MOVE}]}`,
    { reply: '“灯”改成"船"了', ops: [move] },
  ],
  ["one operation without its list", `{"Reply":"好","ops":${MOVE}}`, { reply: "好", ops: [move] }],
  ["one operation alone", MOVE, { reply: "", ops: [move] }],
  [
    "a list with a text in it",
    `[${MOVE},{"text":"灯"}]`,
    { reply: "", ops: [move, { text: "灯" }] },
  ],
  ["an answer that breaks off", '{"reply":"好","ops":[', null],
  ["what is whole of it", `{"ops":[${MOVE},{"op":"mo`, { reply: "", ops: [move], isCutOff: true }],
  ["what is whole of a list", `[${MOVE},{"op":"mo`, { reply: "", ops: [move], isCutOff: true }],
  ["words alone", "好的", null],
  ["a number", "5", null],
  ["null", "null", null],
])("reads %s", (_, answer, payload) => {
  expect(parseCanvasPayload(answer)).toEqual(payload);
});
