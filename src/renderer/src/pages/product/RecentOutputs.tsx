import { Clapperboard, Copy, Download, Eye, Film, Trash2 } from "lucide-react";
import { useEffect, useState } from "react";
import { downloadTextFile, formatDateTime } from "../../product/exportFile.ts";
import {
  clearProductOutputs,
  loadProductOutputs,
  MAX_PRODUCT_OUTPUTS,
  onNewOutput,
  PRODUCT_OUTPUT_KIND_TEXT,
  type ProductOutput,
  removeProductOutput,
} from "../../product/outputs.ts";
import { go } from "../../shell/router.ts";
import { copyAndTell } from "../../stores/ui/copyAndTell.ts";
import { useToast, useUi } from "../../stores/ui/ui.ts";
import { lengthText } from "../../text/format.ts";
import { useTimeAgo } from "../../text/useTimeAgo.ts";
import { Badge } from "../../widgets/Badge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { Card } from "../../widgets/Card.tsx";
import { ConfirmDialog } from "../../widgets/ConfirmDialog.tsx";
import { EmptyCard } from "../../widgets/EmptyCard.tsx";
import { IconButton } from "../../widgets/IconButton.tsx";
import { Markdown } from "../../widgets/Markdown.tsx";
import { Modal } from "../../widgets/Modal.tsx";
import { Row } from "../../widgets/Row.tsx";
import { Section } from "../../widgets/Section.tsx";
import { OUTPUT_ICONS } from "./productModules.ts";
import styles from "./RecentOutputs.module.css";

export function RecentOutputs() {
  const [outputs, setOutputs] = useState(loadProductOutputs);
  const [viewed, setViewed] = useState<ProductOutput | null>(null);
  const [doomed, setDoomed] = useState<ProductOutput | null>(null);
  const [isClearing, setIsClearing] = useState(false);
  const toast = useToast();

  useEffect(() => {
    const reload = () => setOutputs(loadProductOutputs());
    const stop = onNewOutput(reload);
    window.addEventListener("focus", reload);
    return () => {
      stop();
      window.removeEventListener("focus", reload);
    };
  }, []);

  return (
    <Section
      title="最近产出"
      aside={
        <Badge>
          {outputs.length}/{MAX_PRODUCT_OUTPUTS}
        </Badge>
      }
      desc="本机保存最近 5 条方案 / 脚本，可回看、复制或下载。"
      action={
        outputs.length > 0 && (
          <Button variant="quiet" icon={<Trash2 />} onClick={() => setIsClearing(true)}>
            清空
          </Button>
        )
      }
    >
      {outputs.length === 0 ? (
        <EmptyCard
          icon={<Film />}
          title="还没有产出"
          desc="去宣传片或带货模块生成一次方案，成品会自动留在这里（只存本机，最多 5 条）。"
          action={
            <Button icon={<Clapperboard />} onClick={go.promoVideo}>
              先生成一支宣传片方案
            </Button>
          }
        />
      ) : (
        <Card className={styles.list}>
          {outputs.map((output) => (
            <OutputRow
              key={output.id}
              output={output}
              onView={() => setViewed(output)}
              onDelete={() => setDoomed(output)}
            />
          ))}
        </Card>
      )}
      {viewed && <OutputDialog output={viewed} onClose={() => setViewed(null)} />}
      <ConfirmDialog
        open={doomed !== null}
        onClose={() => setDoomed(null)}
        title="删除这条产出？"
        desc={`将删除「${doomed?.title}」。只影响本机的最近产出记录，已下载的文件不会受影响。`}
        onConfirm={() => {
          if (!doomed) return;
          setOutputs(removeProductOutput(doomed.id));
          toast("已删除这条产出", "success");
        }}
      />
      <ConfirmDialog
        open={isClearing}
        onClose={() => setIsClearing(false)}
        title="清空最近产出？"
        desc="会删除本机保存的全部产出记录（最多 5 条），不影响产品档案。"
        dangerText="清空"
        onConfirm={() => {
          clearProductOutputs();
          setOutputs([]);
          toast("最近产出已清空", "success");
        }}
      />
    </Section>
  );
}

const copyOutput = ({ content }: ProductOutput) =>
  void copyAndTell(content, "已复制到剪贴板", "复制失败，请在查看弹层手动选择");

function downloadOutput({ kind, content }: ProductOutput): void {
  const type = "text/markdown;charset=utf-8";
  const isStarted = downloadTextFile(`inkwren-${kind}`, "md", content, type);
  const { toast } = useUi.getState();
  if (isStarted) toast("已开始下载 Markdown", "success");
  else toast("下载失败，请改用「复制」", "error");
}

function OutputRow({
  output,
  onView,
  onDelete,
}: {
  output: ProductOutput;
  onView: () => void;
  onDelete: () => void;
}) {
  const { kind, title, createdAt } = output;
  const Icon = OUTPUT_ICONS[kind];
  const timeAgo = useTimeAgo();
  return (
    <Row
      icon={
        <Badge soft icon={<Icon />}>
          {PRODUCT_OUTPUT_KIND_TEXT[kind]}
        </Badge>
      }
      title={title}
      trailing={
        <time className={styles.time} dateTime={createdAt} title={formatDateTime(createdAt)}>
          {timeAgo(createdAt)}
        </time>
      }
      onPress={onView}
      actions={
        <>
          <IconButton size="sm" icon={<Eye />} label="查看" onClick={onView} />
          <IconButton size="sm" icon={<Copy />} label="复制" onClick={() => copyOutput(output)} />
          <IconButton
            size="sm"
            icon={<Download />}
            label="下载 Markdown"
            onClick={() => downloadOutput(output)}
          />
          <IconButton size="sm" tone="danger" icon={<Trash2 />} label="删除" onClick={onDelete} />
        </>
      }
    />
  );
}

function OutputDialog({ output, onClose }: { output: ProductOutput; onClose: () => void }) {
  const { kind, title, createdAt, content } = output;
  return (
    <Modal
      open
      width="wide"
      onClose={onClose}
      title={`${PRODUCT_OUTPUT_KIND_TEXT[kind]} · ${title}`}
      subtitle={`生成于 ${formatDateTime(createdAt)} · 正文 ${lengthText(content)}`}
      footer={
        <>
          <Button onClick={onClose}>关闭</Button>
          <Button icon={<Copy />} onClick={() => copyOutput(output)}>
            复制全文
          </Button>
          <Button variant="primary" icon={<Download />} onClick={() => downloadOutput(output)}>
            下载 Markdown
          </Button>
        </>
      }
    >
      <Markdown text={content} keepLines />
    </Modal>
  );
}
