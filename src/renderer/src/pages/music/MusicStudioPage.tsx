import {
  ArrowRight,
  AudioLines,
  Download,
  type LucideIcon,
  Mic,
  Music,
  PenLine,
  SlidersHorizontal,
} from "lucide-react";
import { BRAND } from "../../../../shared/brand.ts";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { go } from "../../shell/router.ts";
import { Badge } from "../../widgets/Badge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { CardGrid } from "../../widgets/CardGrid.tsx";
import { EmptyCard } from "../../widgets/EmptyCard.tsx";
import { PageFrame } from "../../widgets/PageFrame.tsx";
import { PageHeader } from "../../widgets/PageHeader.tsx";
import { TitledCard } from "../../widgets/TitledCard.tsx";
import styles from "./MusicStudioPage.module.css";

const FEATURES: { icon: LucideIcon; title: string; desc: string }[] = [
  {
    icon: PenLine,
    title: "歌词创作",
    desc: "按主题/情绪/曲风生成歌词，支持逐句润色与押韵优化",
  },
  {
    icon: AudioLines,
    title: "编曲与配乐",
    desc: "选择曲风、BPM、乐器组合，生成伴奏与氛围配乐",
  },
  { icon: Mic, title: "人声合成", desc: "TTS 人声演唱、旁白配音与多音色切换" },
  { icon: SlidersHorizontal, title: "混音与母带", desc: "响度、EQ、混响参数调节与成品导出" },
  { icon: Download, title: "导出与分发", desc: "WAV/MP3 导出，配合视频工作流直接配音" },
];

/** Announces what is planned, and leads to what there is. */
export default function MusicStudioPage() {
  return (
    <PageFrame
      className={styles.page}
      header={
        <PageHeader
          title={PAGE_LABEL.music}
          aside={<Badge tone="gold">待开发</Badge>}
          desc={`${BRAND.nameZh} 的 AI 音乐工作台 —— 该模块正在规划中，将接入音乐生成与配音能力。`}
        />
      }
    >
      <EmptyCard
        icon={<Music aria-hidden />}
        title="让配乐成为故事的一部分"
        desc="未来可从短剧/漫剧工程直接生成片头曲、氛围配乐与人声旁白，并与画布中的视频节点联动。"
      />
      <CardGrid>
        {FEATURES.map(({ icon: Icon, title, desc }) => (
          <TitledCard
            key={title}
            icon={<Icon aria-hidden />}
            title={title}
            action={<Badge>规划中</Badge>}
            desc={desc}
          />
        ))}
      </CardGrid>
      <TitledCard
        title="先用现有能力打底？"
        desc={`可以先去「${PAGE_LABEL.chat}」让 Agent 写歌词/配乐描述，或到「${PAGE_LABEL.comic}」继续做片。`}
        action={
          <>
            <Button onClick={() => go.chat()}>去对话</Button>
            <Button variant="primary" endIcon={<ArrowRight />} onClick={go.comic}>
              去{PAGE_LABEL.comic}
            </Button>
          </>
        }
      />
    </PageFrame>
  );
}
