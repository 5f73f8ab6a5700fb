/*
 * Follows a field change left by an earlier run: it waits in its place while the work is missing,
 * then goes into the work and is forgotten.
 */
import { expect, test, vi } from "vitest";
import type { Project } from "../../../../shared/types/project.ts";
import { calls, script } from "../../api/scriptedApi.ts";
import { readTyped, typedUnder } from "./typedPlaces.ts";
import { type FieldTyping, putTypedBack } from "./typedRecords.ts";

vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));

const outline = {
  id: "outline",
  title: "故事大纲.md",
  kind: "story",
  content: "灯塔",
  updatedAt: "",
};
const work = { id: "w", premise: "雪", docs: [outline], volumes: [], updatedAt: "" };
/**
 * The work's premise is "雪", neither the "雨" that was typed over nor the new text, and neither
 * text holds the other. So the stored one stays and "雨停了" becomes a document.
 */
const typed: FieldTyping = {
  projectId: "w",
  field: "premise",
  change: { now: "雨停了", over: "雨" },
};

test("what was typed over a text that changed since joins the work's documents, once the work is there", async () => {
  let isThere = false;
  script({
    "typed.all": () => ({ "fields/w/premise/run": typed }),
    "projects.get": () => (isThere ? (work as unknown as Project) : null),
    "projects.edit": () => work as unknown as Project,
  });
  await readTyped();
  await putTypedBack();
  expect(typedUnder("fields")).toEqual({ "w/premise/run": typed });

  isThere = true;
  await putTypedBack();
  expect(typedUnder("fields")).toEqual({});
  const [, , edit] = calls.find(([name]) => name === "projects.edit") ?? [];
  // A partial match, since the new document's id is random and its title carries the day's date.
  expect(edit).toMatchObject({ fields: { docs: [outline, { content: "雨停了" }] } });
});
