import { expect, test } from "vitest";
import type { CanvasNode, CanvasNodeType } from "../../../shared/types/canvas.ts";
import type { Project } from "../../../shared/types/project.ts";
import { summarizeCanvas, summarizeProject } from "./summaries.ts";

const node = (id: string, type: CanvasNodeType, fields: Partial<CanvasNode> = {}): CanvasNode => ({
  id,
  type,
  refId: id,
  x: 0,
  y: 0,
  ...fields,
});

test("each node has a line with what the assistant needs", () => {
  const data = { title: `雨\n${"夜".repeat(60)}`, model: "m", url: "u", status: "queued" as const };
  const nodes = [
    node("n-scene-1", "scene", { x: 12.5, y: -12.5 }),
    node("free_1", "image", { data }),
    node("x", "odd" as CanvasNodeType, { data: { status: "idle" } }),
  ];
  expect(summarizeCanvas({ nodes, edges: [] }, "").split("\n")).toEqual([
    "节点总数 3：章节×0 场×1 镜头×0 角色×0 世界观×0 文本×0 脚本×0 分镜×0 图片×1 视频×0 音频×0 资源×0；连线 0 条",
    "- n-scene-1 | scene(场) | n-scene-1 | x=13 y=-12",
    `- free_1 | image(图片) | 雨 ${"夜".repeat(58)}… | x=0 y=0 | 模型=m 有链接 状态=queued`,
    "- x | odd(odd) | x | x=0 y=0",
  ]);
});

test("of a long work the assistant hears what the message names, then the creator's own", () => {
  const titled = (id: string, type: CanvasNodeType, title: string) =>
    node(id, type, { data: { title } });
  const nodes = [
    titled("c1", "chapter", "第1章 渡口"),
    titled("c12", "chapter", "第12章 夜雨"),
    ...Array.from({ length: 100 }, (_, n) => titled(`shot${n}`, "shot", `镜头 ${n}`)),
    titled("w", "worldbook", "灯塔"),
    titled("yan", "character", "沈砚"),
    titled("ling", "character", "阿凌"),
    titled("free_1", "text", "便签"),
  ];
  const message = "把沈砚移到最左边，再连到第12章";
  const lines = summarizeCanvas({ nodes, edges: [] }, message).split("\n").slice(1);
  const ids = lines.map((line) => line.slice(2).split(" ")[0]);
  expect(ids.slice(0, 8)).toEqual(["c12", "yan", "free_1", "ling", "w", "c1", "shot0", "shot1"]);
  expect(lines[1]).toBe("- yan | character(角色) | 沈砚 | x=0 y=0");
  expect(lines.at(-1)).toBe("- … 其余 26 个节点已省略");
});

test("the selected card is told first, however many have its name", () => {
  const data = { title: "镜头 1" };
  const nodes = Array.from({ length: 60 }, (_, n) => [
    node(`c${n}`, "chapter"),
    node(`shot${n}`, "shot", { data }),
  ]).flat();
  const selected = { ...node("selected", "shot", { data }), isSelected: true };
  const summary = summarizeCanvas({ nodes: [...nodes, selected], edges: [] }, "镜头 1 改成特写");
  expect(summary.split("\n")[1]).toMatch(/^- selected .+已选中$/);
});

test("a project is told in up to three lines", () => {
  const project = { title: "归途", kind: "short_drama", premise: "", volumes: [], characters: [] };
  const named = { premise: " 她\n回来了 ", characters: [{ name: "沈砚" }, { name: "阿凌" }] };
  const summary = (fields: object) => summarizeProject({ ...project, ...fields } as never);
  expect(summary({})).toBe("作品：《归途》（短剧，0 章/集）");
  expect(summary(named).split("\n").slice(1)).toEqual([
    "一句话故事：她 回来了",
    "主要角色：沈砚、阿凌",
  ]);
  expect(summarizeProject(null as Project | null)).toContain("未读取到项目设定");
});
