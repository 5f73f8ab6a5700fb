import { Activity, Check, ChevronDown, X } from "lucide-react";
import { useState } from "react";
import type { McpServerConfig, McpServerStatus, McpToolInfo } from "../../../shared/types/mcp.ts";
import { useToast } from "../stores/ui/ui.ts";
import { Badge } from "../widgets/Badge.tsx";
import { Button } from "../widgets/Button.tsx";
import { DetailPart, JsonBlock, Well } from "../widgets/DetailPart.tsx";
import { Drawer } from "../widgets/Drawer.tsx";
import { Field } from "../widgets/Field.tsx";
import { FormActions } from "../widgets/Form.tsx";
import { IconTile } from "../widgets/IconTile.tsx";
import { Notice } from "../widgets/Notice.tsx";
import { SkeletonList } from "../widgets/Skeleton.tsx";
import { TextArea } from "../widgets/TextField.tsx";
import { useIntoView } from "../widgets/useIntoView.ts";
import styles from "./McpToolsDrawer.module.css";
import { commandLine, transportLook } from "./presets.ts";
import { useToolCall } from "./useToolCall.ts";
import { useToolList } from "./useToolList.ts";

/** The tools of one connector, to be looked at and called by hand. */
export function McpToolsDrawer({
  cfg,
  initialStatus,
  onClose,
}: {
  cfg: McpServerConfig;
  initialStatus?: McpServerStatus;
  onClose: () => void;
}) {
  const { id, name, transport } = cfg;
  const { icon: Icon, tone } = transportLook(transport);
  const { tools, loading, connected, error } = useToolList(id, initialStatus);
  const [selected, setSelected] = useState("");
  const current = tools.find((tool) => tool.name === (selected || tools[0]?.name));
  return (
    <Drawer
      open
      over="window"
      onClose={onClose}
      label={`连接器工具 · ${name}`}
      closeLabel="关闭工具抽屉"
      lead={<IconTile icon={<Icon />} tone={tone} size={38} />}
      title={name}
      subtitle={
        <code className={styles.command}>
          {transport} · {commandLine(cfg) || "（未填写）"}
        </code>
      }
    >
      <div className={styles.body}>
        <StatusBanner {...{ loading, connected, error }} count={tools.length} />
        <DetailPart title="工具列表" action={<Badge soft>{tools.length}</Badge>}>
          {loading && <SkeletonList rows={3} />}
          {!loading && tools.length === 0 && (
            <p className={styles.none}>
              {error ? "连接未建立，无法获取工具列表。" : "该连接器未暴露任何工具。"}
            </p>
          )}
          {!loading && tools.length > 0 && (
            <div className={styles.tools}>
              {tools.map((tool) => (
                <button
                  key={tool.name}
                  type="button"
                  aria-pressed={tool === current}
                  onClick={() => setSelected(tool.name)}
                >
                  <code>{tool.name}</code>
                  {tool.description && <span>{tool.description}</span>}
                </button>
              ))}
            </div>
          )}
        </DetailPart>
        {!loading && current && <ToolCall connectorId={id} tool={current} />}
      </div>
    </Drawer>
  );
}

function StatusBanner({
  loading,
  connected,
  error,
  count,
}: {
  loading: boolean;
  connected: boolean;
  error?: string;
  count: number;
}) {
  if (error) {
    return (
      <Notice tone="danger" icon={<X aria-hidden />}>
        连接失败：{error}
      </Notice>
    );
  }
  const Icon = connected ? Check : Activity;
  return (
    <Notice tone={connected ? "success" : "warning"} icon={<Icon aria-hidden />}>
      {loading && "正在建立连接并拉取工具列表…"}
      {!loading && connected && `连接正常 · ${count} 个工具`}
      {!loading && !connected && "尚未连接：请先返回列表点击「测试」"}
    </Notice>
  );
}

/** What was typed and what came of it stay when another tool is chosen. */
function ToolCall({ connectorId, tool }: { connectorId: string; tool: McpToolInfo }) {
  const toast = useToast();
  const [text, setText] = useState("{}");
  const { running, result, error, call } = useToolCall(connectorId);

  function run() {
    let args: unknown;
    try {
      args = JSON.parse(text.trim() || "{}");
    } catch {
      toast("参数不是合法 JSON，请检查后重试", "error");
      return;
    }
    void call(tool.name, args);
  }

  return (
    <>
      <DetailPart
        title={
          <span>
            调用 · <code>{tool.name}</code>
          </span>
        }
      >
        {tool.description && <p className={styles.desc}>{tool.description}</p>}
        {tool.inputSchema !== undefined && (
          <details className={styles.schema}>
            <summary>
              参数 Schema
              <ChevronDown aria-hidden />
            </summary>
            <Well>
              <JsonBlock label="参数 Schema" text={JSON.stringify(tool.inputSchema, null, 2)} />
            </Well>
          </details>
        )}
        <Field label="参数（JSON）">
          <TextArea
            savedBy="nobody"
            code
            rows={5}
            placeholder={'{\n  "path": "."\n}'}
            value={text}
            onChange={setText}
          />
        </Field>
        <FormActions>
          <Button
            variant="primary"
            icon={<Activity />}
            busy={running}
            busyText="调用中…"
            onClick={run}
          >
            调用工具
          </Button>
          <p className={styles.none}>调用结果以 JSON 原样展示，便于排查与二次编排。</p>
        </FormActions>
        {error !== undefined && (
          <Notice tone="danger" icon={<X aria-hidden />}>
            {error}
          </Notice>
        )}
      </DetailPart>
      {result !== undefined && <CallResult text={result} />}
    </>
  );
}

function CallResult({ text }: { text: string }) {
  const box = useIntoView<HTMLDivElement>();
  return (
    <DetailPart title="结果 JSON">
      <div ref={box} className={styles.result}>
        <JsonBlock label="结果 JSON" text={text} />
      </div>
    </DetailPart>
  );
}
