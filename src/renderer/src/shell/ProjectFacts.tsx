/*
 * Lists the key figures of a project, with buttons to its workbench and canvas. Everything is
 * computed from the `project` passed in, so the figures are as old as that object.
 */
import { PROJECT_KIND_META } from "../../../shared/kinds.ts";
import type { Project } from "../../../shared/types/project.ts";
import { openEntries } from "../../../shared/work/continuity.ts";
import { chapterStats } from "../stores/projects/chapterStats.ts";
import { Button } from "../widgets/Button.tsx";
import { FactList } from "../widgets/FactList.tsx";
import styles from "./ProjectFacts.module.css";
import { go } from "./router.ts";

export function ProjectFacts({ project }: { project: Project }) {
  const { id, kind, title, characters, worldbook } = project;
  const { chapters, words, scenes, shots } = chapterStats(project);
  // A novel has no row for scenes and shots: the spread adds an empty array for it. A kind that
  // `PROJECT_KIND_META` doesn't hold is shown by its raw id instead of a label.
  return (
    <>
      <FactList
        className={styles.facts}
        facts={[
          ["作品", title],
          ["体裁", PROJECT_KIND_META[kind]?.label ?? kind],
          ["章节", chapters],
          ["字数", words.toLocaleString()],
          ...(kind === "novel" ? [] : [["场 / 镜头", `${scenes} / ${shots}`] as const]),
          ["角色 / 词条", `${characters.length} / ${worldbook.length}`],
          ["台账", `${openEntries(project).length} 条未回收`],
        ]}
      />
      <div className={styles.ways}>
        <Button onClick={() => go.workbench(id)}>打开工坊</Button>
        <Button onClick={() => go.canvas(id)}>打开画布</Button>
      </div>
    </>
  );
}
