import { expect, test } from "vitest";
import { coreEnd, pageEnd } from "./sentTexts.ts";

test("a long text travels once, and every message arrives as it was", () => {
  const send = coreEnd().write;
  const receive = pageEnd().read;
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

test("an unchanged entry of a project travels once, and stays the same object", () => {
  const send = coreEnd().write;
  const receive = pageEnd().read;
  const chapters = Array.from({ length: 100 }, (_, n) => ({ id: `${n}`, beats: ["\u0001", "雨"] }));
  const lists = { characters: [{ id: "c" }], worldbook: [], artifacts: [], styleBible: {} };
  const project = { ...lists, volumes: [{ chapters }] };
  const first = receive(send({ id: 1, value: project })) as { value: typeof project };
  expect(first.value).toEqual(project);

  const changed = {
    ...project,
    volumes: [{ chapters: [{ id: "0", beats: [] }, ...chapters.slice(1)] }],
  };
  const json = send({ id: 2, value: changed });
  expect(json.length).toBeLessThan(2000);
  const second = receive(json) as { value: typeof project };
  expect(second.value).toEqual(changed);
  expect(second.value.volumes[0]?.chapters[1]).toBe(first.value.volumes[0]?.chapters[1]);
});

test("what was sent isn't remembered without end", () => {
  const send = coreEnd().write;
  const receive = pageEnd().read;
  for (let n = 0; n < 40; n++) {
    const text = `${n}`.padEnd(1_000_000, "夜");
    expect(receive(send([text, "短", text])) as string[]).toEqual([text, "短", text]);
  }
  expect(send(["".padEnd(1_000_000, "夜")]).length).toBeGreaterThan(1_000_000);
});

test("a text that the core has sent comes back as its number, also after both began anew", () => {
  const core = coreEnd();
  const page = pageEnd();
  const text = "夜".repeat(300_000);
  for (let n = 0; n < 60; n++) {
    page.read(core.write([text, `${n}`.padEnd(300_000, "雨")]));
    const message = { args: [text, "\u0001=", "\u00010", "短", "新".repeat(300)] };
    const json = page.write(message);
    expect(json.length).toBeLessThan(1000);
    expect(core.read(json)).toEqual(message);
  }
  const late = page.write([text]);
  page.read(core.write(["".padEnd(17_000_000, "潮")]));
  core.write(["汐".repeat(300)]);
  expect(core.read(late)).toEqual([text]);
});
