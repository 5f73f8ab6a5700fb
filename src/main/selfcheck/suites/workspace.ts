import { createProject, updateProject } from "../../services/projects/projects.ts";
import { check } from "../check.ts";

/** The documents and the director's scene that every work begins with. */
export async function workspaceChecks(): Promise<void> {
  const {
    id,
    docs = [],
    director,
  } = await createProject({
    kind: "short_drama",
    title: "文档冒烟",
    premise: "测试文档与导演台",
    target: { volumes: 1, chaptersPerVolume: 1, wordsPerChapter: 0, episodeMinutes: 2 },
  });
  check("project.docs-default", docs.length >= 2 && director !== undefined, `docs=${docs.length}`);
  const [first, ...others] = docs;
  if (!first || !director) throw new Error("新作品缺少文档或导演台");

  const keyframe = {
    id: "k1",
    label: "冒烟镜头",
    camera: { azimuth: 45, elevation: 10, distance: 6, fov: 24 },
    prompt: "smoke",
    durationSec: 8,
    motion: "",
  };
  const stored = await updateProject(id, {
    docs: [{ ...first, content: "# 冒烟改稿\n\n内容已更新" }, ...others],
    director: { ...director, keyframes: [keyframe] },
  });
  const changed = stored.docs?.find((doc) => doc.id === first.id);
  const keyframes = stored.director?.keyframes.length;
  check(
    "project.docs-persist",
    Boolean(changed?.content.includes("冒烟改稿")) && keyframes === 1,
    `docs=${stored.docs?.length} keyframes=${keyframes}`,
  );
}
