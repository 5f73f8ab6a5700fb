import { ArrowRight, ClipboardList, Lightbulb, WandSparkles } from "lucide-react";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { go } from "../../shell/router.ts";
import { IconTile } from "../../widgets/IconTile.tsx";
import { Section } from "../../widgets/Section.tsx";
import { Tile } from "../../widgets/Tile.tsx";
import styles from "./NovelTools.module.css";

const NOVEL_TOOLS = [
  {
    id: "idea",
    desc: "给几个关键词，产出 3~5 个能写下去的故事方向",
    icon: Lightbulb,
    tone: "gold",
  },
  {
    id: "outlinePlan",
    desc: "全书大纲 → 逐章提纲，落到卷 / 章结构里",
    icon: ClipboardList,
    tone: "primary",
  },
  {
    id: "polish",
    desc: "保守润色：更紧凑、更有画面感、修掉 AI 味",
    icon: WandSparkles,
    tone: "secondary",
  },
] as const;

export function NovelTools() {
  return (
    <Section
      title="小说大师"
      label="小说大师工具"
      aside={<span className={styles.aside}>工具区快捷入口</span>}
    >
      <div className={styles.tools}>
        {NOVEL_TOOLS.map(({ id, desc, icon: Icon, tone }) => (
          <Tile
            key={id}
            className={styles.tool}
            icon={<IconTile icon={<Icon />} tone={tone} />}
            label={PAGE_LABEL[id]}
            desc={desc}
            trailing={<ArrowRight aria-hidden />}
            onClick={go[id]}
          />
        ))}
      </div>
    </Section>
  );
}
