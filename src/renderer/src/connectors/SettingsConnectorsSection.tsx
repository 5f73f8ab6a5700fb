import { Cable, Plus, RefreshCw, ShieldCheck } from "lucide-react";
import { type ReactNode, useState } from "react";
import type { McpServerConfig } from "../../../shared/types/mcp.ts";
import { PAGE_LABEL } from "../shell/pageLabels.ts";
import { Button } from "../widgets/Button.tsx";
import { ConfirmDialog } from "../widgets/ConfirmDialog.tsx";
import { EmptyCard } from "../widgets/EmptyCard.tsx";
import { Note } from "../widgets/Note.tsx";
import { Notice } from "../widgets/Notice.tsx";
import { Section } from "../widgets/Section.tsx";
import { SkeletonList } from "../widgets/Skeleton.tsx";
import { ConnectorCard } from "./ConnectorCard.tsx";
import { ConnectorModal } from "./ConnectorModal.tsx";
import { McpToolsDrawer } from "./McpToolsDrawer.tsx";
import { PresetInstalls } from "./PresetInstalls.tsx";
import { commandLine } from "./presets.ts";
import { useConnectors } from "./useConnectors.ts";

const EMPTY_HINT =
  "新增一个 stdio / http 连接器，或从下方示例一键安装。接入后可在「测试」中列出工具并直接调用。";
const EMPTY_HINT_IN_STORE = `新增一个 stdio / http 连接器，或到「砚羽 ${PAGE_LABEL.mcp}」一键安装官方连接器。接入后可在「测试」中列出工具并直接调用。`;

/** What a page that has presets of its own gives the section in place of these and of its head. */
export interface ConnectorsHost {
  title: string;
  desc: string;
  /** Beside the section's own buttons. */
  action: ReactNode;
  /** Called with the connectors as they are now, at each change. */
  onServers: (servers: McpServerConfig[]) => void;
}

/** The user's MCP connectors. */
export function SettingsConnectorsSection({ embedded }: { embedded?: ConnectorsHost }) {
  const connectors = useConnectors(embedded?.onServers);
  const { servers, statusMap, loading, loadError, tools } = connectors;
  /** A new object for each opening: a late answer closes no other editor. */
  const [editor, setEditor] = useState<{ editing?: McpServerConfig } | null>(null);
  const [removing, setRemoving] = useState<McpServerConfig | null>(null);

  return (
    <Section
      title={embedded?.title ?? "连接器（MCP）"}
      desc={embedded?.desc ?? "stdio / HTTP 双传输 · 测试连接后可列出工具并直接调用"}
      action={
        <>
          {embedded?.action}
          <Button icon={<RefreshCw />} disabled={loading} onClick={() => void connectors.load()}>
            刷新
          </Button>
          <Button icon={<Plus />} onClick={() => setEditor({})}>
            新增连接器
          </Button>
        </>
      }
    >
      {loadError && <Notice tone="danger">{loadError}</Notice>}
      {loading && <SkeletonList rows={3} />}
      {!loading && servers.length === 0 && (
        <EmptyCard
          icon={<Cable aria-hidden />}
          title="还没有连接器"
          desc={embedded ? EMPTY_HINT_IN_STORE : EMPTY_HINT}
        />
      )}
      {servers.map((server) => (
        <ConnectorCard
          key={server.id}
          cfg={server}
          status={statusMap[server.id]}
          testing={connectors.testingId === server.id}
          onToggle={(enabled) => connectors.toggle(server, enabled)}
          onTest={() => void connectors.test(server)}
          onTools={() => connectors.setTools({ cfg: server, status: statusMap[server.id] })}
          onEdit={() => setEditor({ editing: server })}
          onDelete={() => setRemoving(server)}
        />
      ))}
      {!embedded && (
        <PresetInstalls
          installing={connectors.installing}
          onInstall={(preset) => void connectors.install(preset)}
        />
      )}
      <Note icon={<ShieldCheck aria-hidden />}>
        连接器配置保存在本机；停用后不会启动 stdio 子进程，也不会发起 HTTP 请求。密钥类 header
        请只填写本机可信服务。
      </Note>
      {editor && (
        <ConnectorModal
          editing={editor.editing}
          onClose={() => setEditor(null)}
          onSaved={(saved, name) => {
            connectors.takeSaved(saved, name, editor.editing);
            setEditor((shown) => (shown === editor ? null : shown));
          }}
        />
      )}
      {/* A test may end while another dialog is open: that one comes first. */}
      {tools && !editor && !removing && (
        <McpToolsDrawer
          // A test made meanwhile brings a drawer of its own.
          key={`${tools.cfg.id} ${tools.status?.lastCheck}`}
          cfg={tools.cfg}
          initialStatus={tools.status}
          onClose={() => connectors.setTools(null)}
        />
      )}
      <ConfirmDialog
        open={removing !== null}
        onClose={() => setRemoving(null)}
        title="删除连接器"
        desc={
          removing && (
            <>
              确定删除连接器「<b>{removing.name}</b>」（
              <code>{commandLine(removing) || "未填写命令"}</code>
              ）？删除后已保存的配置与连接状态一并移除，它的工具不能再调用。
            </>
          )
        }
        onConfirm={() => removing && connectors.remove(removing.id)}
      />
    </Section>
  );
}
