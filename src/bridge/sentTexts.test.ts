import { expect, test } from "vitest";
import { textReceiver, textSender } from "./sentTexts.ts";

test("a long text travels once, and every message arrives as it was", () => {
  const send = textSender();
  const receive = textReceiver();
  const chapters = Array.from({ length: 20 }, (_, n) => `${n}=${"夜".repeat(3000)}`);
  const first = { id: 1, value: { chapters, title: "\u0001 3", 7: null, none: [false, 0, ""] } };
  const second = {
    id: 2,
    value: { chapters: [...chapters, `新${chapters[0]}`], title: "\u00013" },
  };
  expect(receive(send(first))).toEqual(first);
  const json = send(second);
  expect(json.length).toBeLessThan(4000);
  expect(receive(json)).toEqual(second);
});

test("what was sent isn't remembered without end", () => {
  const send = textSender();
  const receive = textReceiver();
  for (let n = 0; n < 40; n++) {
    const text = `${n}`.padEnd(1_000_000, "夜");
    expect(receive(send([text, "短", text])) as string[]).toEqual([text, "短", text]);
  }
  expect(send(["".padEnd(1_000_000, "夜")]).length).toBeGreaterThan(1_000_000);
});
