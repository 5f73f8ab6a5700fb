import { Copy, Download } from "lucide-react";
import { type ReactNode, useMemo } from "react";
import { downloadBlob } from "../../../browser/download.ts";
import { copyAndTell } from "../../../stores/ui/copyAndTell.ts";
import { useToast } from "../../../stores/ui/ui.ts";
import { WholeReply } from "../../../studio/WholeReply.tsx";
import { Badge } from "../../../widgets/Badge.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { TitledCard } from "../../../widgets/TitledCard.tsx";
import styles from "./OutlineResultView.module.css";
import { isTold, type OutlineEpisode, parseOutlineEpisodes } from "./outlineEpisodes.ts";

/** An outline by its episodes, or as it was written when it names none. */
export function OutlineResultView({
  title,
  markdown,
  withoutEpisodes,
  children,
}: {
  /** Of what it is the outline. */
  title: string;
  markdown: string;
  /** Said when it was to name episodes, and names none. */
  withoutEpisodes?: string;
  /** What there is to know of it. */
  children?: ReactNode;
}) {
  const episodes = useMemo(() => parseOutlineEpisodes(markdown), [markdown]);
  const found = episodes.length > 0 ? `识别到 ${episodes.length} 集` : withoutEpisodes;
  const toast = useToast();

  function exportMd() {
    if (!markdown.trim()) {
      toast("还没有可导出的大纲", "error");
      return;
    }
    const file = new Blob([markdown.trim()], { type: "text/markdown;charset=utf-8" });
    downloadBlob(file, title, "-分集大纲.md");
    toast("已导出 Markdown 文件", "success");
  }

  return (
    <TitledCard
      title="分集大纲"
      aside={found && <Badge>{found}</Badge>}
      action={
        <>
          <Button
            size="sm"
            icon={<Copy />}
            onClick={() => copyAndTell(markdown, "大纲已复制", "复制失败")}
          >
            复制
          </Button>
          <Button size="sm" icon={<Download />} onClick={exportMd}>
            导出 Markdown
          </Button>
        </>
      }
    >
      {children}
      {episodes.length > 0 && (
        <ol className={styles.episodes}>
          {episodes.map((episode, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two episodes may have one number
            <Episode key={place} {...episode} />
          ))}
        </ol>
      )}
      <WholeReply text={markdown} label="查看原始 Markdown" isOpen={!episodes.some(isTold)} />
    </TitledCard>
  );
}

function Episode({ index, title, summary, beats, hook }: OutlineEpisode) {
  return (
    <li>
      <h4>
        <Badge tone="primary">第 {index} 集</Badge>
        <span title={title}>{title}</span>
      </h4>
      {summary && <p>{summary}</p>}
      {beats.length > 0 && (
        <ul>
          {beats.map((beat, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the same beat may come twice
            <li key={place}>{beat}</li>
          ))}
        </ul>
      )}
      {hook && (
        <p className={styles.hook}>
          <Badge soft tone="accent">
            钩子
          </Badge>
          {hook}
        </p>
      )}
    </li>
  );
}
