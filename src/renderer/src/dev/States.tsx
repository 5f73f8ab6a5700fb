import { BookOpen, Clapperboard, FileText, Folder, Trash2, WandSparkles } from "lucide-react";
import { Avatar } from "../widgets/Avatar.tsx";
import { Badge } from "../widgets/Badge.tsx";
import { Button } from "../widgets/Button.tsx";
import { Card } from "../widgets/Card.tsx";
import { EmptyState, FailedState, PageLoading } from "../widgets/EmptyState.tsx";
import { IconButton } from "../widgets/IconButton.tsx";
import { IconTile } from "../widgets/IconTile.tsx";
import { Markdown } from "../widgets/Markdown.tsx";
import { ProgressBar } from "../widgets/ProgressBar.tsx";
import { Row } from "../widgets/Row.tsx";
import { SkeletonCard, SkeletonList } from "../widgets/Skeleton.tsx";
import { Tile } from "../widgets/Tile.tsx";
import type { Tone } from "../widgets/tone.ts";
import { UnreachedCard } from "../widgets/UnreachedCard.tsx";
import { Section } from "./Section.tsx";

const TONES: Tone[] = [
  "neutral",
  "primary",
  "gold",
  "secondary",
  "accent",
  "info",
  "success",
  "warning",
  "danger",
];

const REPLY = `# 第三章 沉船名册

雨是在**后半夜**停的。沈砚把灯芯拧到最低，借着那一线黄光翻开名册。[官网](https://inkwren.example)

## 拍点

1. 名册第七行是父亲的名字
2. 门外有人说：\`你不该看这个\`
   - 他没有回头

> 塔下的潮声正一阵一阵退远。

\`\`\`
场 1 · 灯塔 · 夜
\`\`\`

---

| 表格 | 原样显示 |`;

export function States() {
  return (
    <>
      <Section title="Badge">
        {TONES.map((tone) => (
          <Badge key={tone} tone={tone}>
            {tone}
          </Badge>
        ))}
        {TONES.map((tone) => (
          <Badge key={tone} tone={tone} soft>
            {tone}
          </Badge>
        ))}
      </Section>
      <Section title="IconTile · Avatar">
        {TONES.map((tone) => (
          <IconTile key={tone} tone={tone} icon={<BookOpen />} />
        ))}
        <Avatar name="林间" />
        <Avatar name="inkwren" size={44} />
        <Avatar />
      </Section>
      <Section title="Row">
        <div style={{ width: 300 }}>
          <Row title="1 守灯人" onPress={() => {}} trailing={<Badge tone="success">定稿</Badge>} />
          <Row
            current
            title="3 沉船名册"
            onPress={() => {}}
            trailing={<Badge tone="secondary">已起草</Badge>}
            actions={<IconButton size="sm" icon={<Trash2 />} label="删除章节" tone="danger" />}
          />
          <Row
            title="4 无名的乘客从很远很远的地方来到这座岛上"
            icon={<FileText />}
            onPress={() => {}}
            trailing={<Badge>创意</Badge>}
            actions={<IconButton size="sm" icon={<Trash2 />} label="删除章节" tone="danger" />}
            quietActions
          />
        </div>
        <div style={{ width: 300 }}>
          <Row
            icon={<IconTile tone="primary" icon={<BookOpen />} />}
            title="长夜灯塔"
            detail="24 章 · 5 分钟前"
            onPress={() => {}}
          />
          <Row
            icon={<IconTile tone="gold" icon={<Clapperboard />} />}
            title="她从雨里来"
            detail="6 集 · 3 天前"
            current
            onPress={() => {}}
          />
          <Row
            icon={<IconTile icon={<Folder />} />}
            title="只读的一行"
            detail="豆包免费通道 · 16:9 · 5s"
            trailing={<Badge tone="info">生成中</Badge>}
          />
        </div>
        <div style={{ width: 300, display: "grid", gap: 8 }}>
          <Tile icon={<FileText />} label="本章正文" desc="按体裁生成正文 / 脚本" />
          <Tile label="长篇小说" desc="卷 / 章两级结构" pressed />
          <Tile icon={<FileText />} label="本章摘要" desc="写入台账衔接前情" disabled />
        </div>
      </Section>
      <Section title="Card · ProgressBar">
        <Card style={{ width: 300, display: "grid", gap: 8 }}>
          <b>正在生成 · 章节正文</b>
          <ProgressBar label="章节正文" value={62} />
          <div style={{ display: "flex", justifyContent: "space-between" }}>
            62%
            <Button variant="quiet-danger" size="sm">
              取消
            </Button>
          </div>
        </Card>
        <Card style={{ width: 300, display: "grid", gap: 8 }}>
          <b>评审</b>
          <ProgressBar label="情节推进" value={0} floor={4} />
          <ProgressBar label="人物一致" value={90} tone="primary" />
          <Button>重新评审</Button>
        </Card>
        <Card style={{ width: 300 }} onPress={() => {}} pressLabel="整张卡片可按">
          <p>整张卡片可按</p>
          <IconButton icon={<Trash2 />} label="删除作品" tone="danger" />
        </Card>
      </Section>
      <Section title="加载 · 空 · 失败">
        <Card style={{ width: 380, height: 300 }}>
          <EmptyState
            icon={<WandSparkles size={24} />}
            title="还没有会话"
            desc="新建一个会话，开始与你的创作 Agent 对话。"
            action={<Button variant="primary">新建会话</Button>}
          />
        </Card>
        <Card style={{ width: 380, height: 300 }}>
          <FailedState title="作品列表加载失败" onRetry={() => {}} />
        </Card>
        <Card style={{ width: 380, height: 300 }}>
          <PageLoading label="载入作品数据…" />
        </Card>
        <UnreachedCard
          title="暂时连不上官方市场"
          reason="连接超时，请稍后再试。"
          busy={false}
          onRetry={() => {}}
        />
        <div style={{ width: 300 }}>
          <SkeletonList rows={4} />
        </div>
        <div style={{ width: 300 }}>
          <SkeletonCard />
        </div>
      </Section>
      <Section title="Markdown">
        <Card style={{ maxWidth: 620 }}>
          <Markdown text={REPLY} />
        </Card>
      </Section>
    </>
  );
}
