import {
  ArrowRight,
  BookOpen,
  Clapperboard,
  LayoutGrid,
  Maximize,
  Package,
  Sparkles,
} from "lucide-react";
import { isFreeNodeType } from "../../../../shared/canvas/nodeTypes.ts";
import type { CanvasNodeType } from "../../../../shared/types/canvas.ts";
import type { Project } from "../../../../shared/types/project.ts";
import { Counters } from "../../assets/Counters.tsx";
import { canvasStats } from "../../canvas/assets.ts";
import { NODE_TONE } from "../../canvas/nodeTone.ts";
import { go } from "../../shell/router.ts";
import { flattenChapters } from "../../stores/projects/volumes.ts";
import { Badge } from "../../widgets/Badge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { Card } from "../../widgets/Card.tsx";
import { IconTile } from "../../widgets/IconTile.tsx";
import { Notice } from "../../widgets/Notice.tsx";
import styles from "./CanvasEntryCard.module.css";
import { useNextStep } from "./useNextStep.ts";

export interface CanvasEntryCardProps {
  project: Project;
  onOpenAssets: () => void;
  onOpenEditor: () => void;
}

/** What the canvas is, what this work has for it, and the way there. */
export function CanvasEntryCard({ project, onOpenAssets, onOpenEditor }: CanvasEntryCardProps) {
  const stats = canvasStats(project);
  const freeNodes = (project.canvas?.nodes ?? []).filter(({ type }) => isFreeNodeType(type));
  const counter = (label: string, count: number, type: CanvasNodeType) => ({
    label,
    count,
    tone: NODE_TONE[type],
  });
  const openCanvas = () => go.canvas(project.id);
  return (
    <Card className={styles.entry}>
      <header className={styles.head}>
        <IconTile icon={<LayoutGrid />} tone="primary" size={44} />
        <div>
          <h2>创作画布</h2>
          <p>
            墨色星图上的无限画布：结构节点（章节/场/镜头/角色/世界观）自动铺开，文本·脚本·分镜·图片·视频·音频·资源
            7 类自由节点随手新建；还能让画布助手用一句话增删改节点、移动与连线。
          </p>
        </div>
        <Button variant="primary" icon={<Maximize />} onClick={openCanvas}>
          打开无限画布
        </Button>
      </header>

      <Counters
        counters={[
          counter("章节", stats.chapters, "chapter"),
          counter("场", stats.scenes, "scene"),
          counter("镜头", stats.shots, "shot"),
          counter("角色", stats.characters, "character"),
          counter("世界观", stats.worldbooks, "worldbook"),
          counter("自由节点", freeNodes.length, "text"),
        ]}
      />

      <div className={styles.flow}>
        <Badge tone={NODE_TONE.character}>角色</Badge>
        <Badge tone={NODE_TONE.worldbook}>世界观</Badge>
        <ArrowRight aria-hidden />
        <Badge tone={NODE_TONE.chapter}>章节</Badge>
        <ArrowRight aria-hidden />
        <Badge tone={NODE_TONE.scene}>场</Badge>
        <ArrowRight aria-hidden />
        <Badge tone={NODE_TONE.shot}>镜头 / 分格</Badge>
        <span>+</span>
        <Badge tone={NODE_TONE.text}>自由节点 ×7</Badge>
        <small>列式自动布点 · 位置自动保存 · AI 对话可撤销</small>
      </div>

      <NextStep project={project} {...stats} />

      <div className={styles.actions}>
        <Button variant="primary" icon={<Maximize />} onClick={openCanvas}>
          进入画布工作台
        </Button>
        <Button icon={<Package />} onClick={onOpenAssets}>
          资产中心
        </Button>
        <Button variant="quiet" icon={<BookOpen />} onClick={onOpenEditor}>
          章节编辑
        </Button>
      </div>
    </Card>
  );
}

/** What to generate next, while the structure is thin. */
function NextStep({
  project,
  scenes,
  shots,
}: { project: Project } & Record<"scenes" | "shots", number>) {
  const nextStep = useNextStep(project);
  const [first] = flattenChapters(project);
  if (!first) {
    return (
      <Notice icon={<Sparkles />} tone="primary">
        还没有章节：先到「章节编辑」左侧新增，再回到画布整理。
      </Notice>
    );
  }
  if (project.kind === "novel") return null;
  if (scenes === 0) {
    return (
      <Notice icon={<Clapperboard />} tone="warning">
        当前作品还没有场次结构：先到「章节编辑」里打开一集。
        {nextStep(first.chapter, "episode-scenes")}
      </Notice>
    );
  }
  if (shots > 0) return null;
  return (
    <Notice icon={<Sparkles />} tone="primary">
      场次已就绪，执行「场拆镜头」即可在画布生成镜头/分格节点。
    </Notice>
  );
}
