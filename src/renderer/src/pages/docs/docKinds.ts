import type { DocKind, WorkspaceDoc } from "../../../../shared/types/workspace.ts";

interface DocKindMeta {
  label: string;
  defaultTitle: string;
  hint: string;
}

export const DOC_KIND_META: Record<DocKind, DocKindMeta> = {
  story: {
    label: "故事",
    defaultTitle: "故事.md",
    hint: "故事梗概、主题基调与正文草稿",
  },
  character: {
    label: "角色",
    defaultTitle: "角色设定.md",
    hint: "人物小传、关系网、外观与说话方式",
  },
  outline: {
    label: "大纲",
    defaultTitle: "故事大纲.md",
    hint: "卷章 / 分集结构、情节节拍与伏笔",
  },
  storyboard: {
    label: "分镜",
    defaultTitle: "分镜条目.md",
    hint: "画面描述、运镜、时长与声音设计",
  },
  script: {
    label: "剧本",
    defaultTitle: "剧本.md",
    hint: "场次、台词与动作描述",
  },
  note: {
    label: "笔记",
    defaultTitle: "灵感笔记.md",
    hint: "灵感碎片、待办与创作备忘",
  },
};

export const DOC_KIND_ORDER = Object.keys(DOC_KIND_META) as readonly DocKind[];

// Stored documents are shown as they are and saved back unchanged: the next three stand in for what
// one of them lacks.

export function kindOf({ kind }: WorkspaceDoc): DocKind {
  return Object.hasOwn(DOC_KIND_META, kind) ? kind : "note";
}

export function titleOf({ title }: WorkspaceDoc): string {
  return typeof title === "string" && title.trim() ? title : "未命名文档";
}

export function textOf({ content }: WorkspaceDoc): string {
  return typeof content === "string" ? content : "";
}
