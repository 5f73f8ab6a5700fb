import { expect, test } from "vitest";
import type { Project } from "../../../../../shared/types/project.ts";
import { shotName } from "./shotName.ts";

test("a video names its shot in any chapter of the work, and says when that has gone", () => {
  const chapter = (title: string, id: string) => ({ title, shots: [{ id, order: 3 }] });
  const chapters = [chapter("第1集", "a"), chapter("第2集", "b")];
  const project = { volumes: [{ chapters }] } as Project;
  const names = ["b", "gone", undefined].map((id) => shotName(project, id));
  expect(names).toEqual(["第2集 · 镜头 3", "原来的镜头已不在", ""]);
});
