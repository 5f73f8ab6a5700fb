import { ExternalLink, Film } from "lucide-react";
import { REFERENCE_WORKFLOW } from "../../product/references.ts";
import { openOutside } from "../../studio/openOutside.ts";
import { Button } from "../../widgets/Button.tsx";
import { Note } from "../../widgets/Note.tsx";
import { TitledCard } from "../../widgets/TitledCard.tsx";
import styles from "./RemotionPanel.module.css";
import { TextBlock } from "./TextBlock.tsx";

const REMOTION_DOCS = "https://www.remotion.dev/docs";

const REMOTION_COMMANDS = `# 1. 准备一个 Remotion 工程（参考项目或官方模板）
git clone <参考项目的仓库地址>
cd ai-promo-video-maker && npm install

# 2. 把本页导出的 JSON 放到 public/，按 storyboard 时间轴写 Composition
#    每个镜头的 prompt 用豆包/视频 API 先生成 mp4，再在 Remotion 里按 <Sequence> 排列

# 3. 预览 / 渲染（4K 用 3840×2160 的 Composition）
npx remotion studio
npx remotion render Promo out/promo-4k.mp4`;

/** How the film is put together outside. */
export function RemotionPanel() {
  return (
    <TitledCard
      icon={<Film />}
      title="交给 Remotion"
      desc="外部渲染，不在桌面端执行；下面是模板与命令。"
      action={
        <Button size="sm" icon={<ExternalLink />} onClick={() => openOutside(REMOTION_DOCS)}>
          文档
        </Button>
      }
    >
      <p className={styles.text}>
        ai-promo-video-maker 是外部开源项目，需要自行准备。本页导出的 JSON
        已按镜头附上提示词与时长，你可以用豆包生成素材后，在 Remotion 里按{" "}
        <code>{"<Sequence>"}</code> 排列。
      </p>
      <TextBlock code text={REMOTION_COMMANDS} />
      <footer className={styles.foot}>
        <Note>4K 建议在 Composition 里直接写 3840×2160。</Note>
        <Button size="sm" icon={<ExternalLink />} onClick={() => openOutside(REFERENCE_WORKFLOW)}>
          参考项目
        </Button>
      </footer>
    </TitledCard>
  );
}
