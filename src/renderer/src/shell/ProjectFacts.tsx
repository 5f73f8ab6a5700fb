import { PROJECT_KIND_META } from "../../../shared/kinds.ts";
import type { Project } from "../../../shared/types/project.ts";
import { chapterStats } from "../stores/projects/chapterStats.ts";
import { Button } from "../widgets/Button.tsx";
import styles from "./ProjectFacts.module.css";
import { go } from "./router.ts";

export function ProjectFacts({ project }: { project: Project }) {
  const { id, kind, title, characters, worldbook, continuity } = project;
  const { chapters, words, scenes, shots } = chapterStats(project);
  const open = continuity.filter((entry) => entry.status === "open").length;
  return (
    <>
      <dl className={styles.facts}>
        <Fact name="作品" value={title} />
        <Fact name="体裁" value={PROJECT_KIND_META[kind]?.label ?? kind} />
        <Fact name="章节" value={chapters} />
        <Fact name="字数" value={words.toLocaleString()} />
        {kind !== "novel" && <Fact name="场 / 镜头" value={`${scenes} / ${shots}`} />}
        <Fact name="角色 / 词条" value={`${characters.length} / ${worldbook.length}`} />
        <Fact name="台账" value={`${open} 条未回收`} />
      </dl>
      <div className={styles.ways}>
        <Button onClick={() => go.workbench(id)}>打开工坊</Button>
        <Button onClick={() => go.canvas(id)}>打开画布</Button>
      </div>
    </>
  );
}

function Fact({ name, value }: { name: string; value: string | number }) {
  return (
    <div>
      <dt>{name}</dt>
      <dd>{value}</dd>
    </div>
  );
}
