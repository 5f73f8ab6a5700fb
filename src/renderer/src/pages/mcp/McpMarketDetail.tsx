/*
 * Shows a market connector in a dialog, with its facts, environment variables and raw
 * configuration, and offers to install it or copy the JSON. All state lives with the parent: the
 * item decides whether the dialog is there, and the flags and the result decide what its buttons
 * and the message at the end say. The dialog itself only formats and reports clicks.
 */
import { Copy, Download, Plug, Zap } from "lucide-react";
import type { OfficialMarketItem } from "../../../../shared/types/official.ts";
import { compactNum } from "../../text/format.ts";
import { Badge } from "../../widgets/Badge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { DetailPart, JsonBlock, Well } from "../../widgets/DetailPart.tsx";
import { type Fact, FactList } from "../../widgets/FactList.tsx";
import { Form } from "../../widgets/Form.tsx";
import { InstalledBadge, OfficialBadge } from "../../widgets/MarketBadges.tsx";
import { Modal } from "../../widgets/Modal.tsx";
import { Note } from "../../widgets/Note.tsx";
import { Outcome } from "../../widgets/Outcome.tsx";
import styles from "./McpMarketDetail.module.css";
import { detailCommand, transportSummary } from "./mcpItems.ts";
import type { McpInstallOutcome } from "./useMcpStore.ts";

export interface McpMarketDetailProps {
  /** The dialog is open while there is one. */
  item: OfficialMarketItem | null;
  /**
   * Makes the install button busy; it doesn't keep the dialog from being closed.
   */
  installing: boolean;
  /**
   * Must belong to the item on view, because nothing here compares ids. Null shows no message.
   */
  result: McpInstallOutcome | null;
  /**
   * Turns the install button off and adds the one that leads to the machine's connectors.
   */
  installed: boolean;
  onClose: () => void;
  /**
   * Comes from a single click or from the keyboard, whose clicks have a detail of 0.
   */
  onInstall: () => void;
  onCopy: (json: string) => void;
  /** Leads to the connectors of this machine. */
  onGoMine: () => void;
}

/**
 * Splitting off the dialog lets it take the item as present. With null nothing is mounted, so the
 * fields below can be read without a check.
 */
export function McpMarketDetail({ item, ...rest }: McpMarketDetailProps) {
  return item && <ItemDialog item={item} {...rest} />;
}

function ItemDialog({
  item,
  installing,
  result,
  installed,
  onClose,
  onInstall,
  onCopy,
  onGoMine,
}: McpMarketDetailProps & { item: OfficialMarketItem }) {
  const { name, official, author, version, installs = 0, category, mcpConfig } = item;
  // Stays undefined when the item has no configuration; the copy button is then disabled and the
  // block shows a sentence instead. The indented text on view is exactly what gets copied.
  const json = mcpConfig && JSON.stringify(mcpConfig, null, 2);
  // The command is asked for separately from the label, because detailCommand also finds the
  // command of a remote item, which the card's summary leaves out.
  const facts: Fact[] = [
    ["传输方式", transportSummary(item).label],
    ["启动命令 / 地址", <code key="command">{detailCommand(item)}</code>],
  ];
  if (mcpConfig?.usage) facts.push(["用法说明", mcpConfig.usage]);
  // Without an env the list is empty and its whole part is left out. Otherwise each variable is
  // listed with whether it has a value, an empty string counting as still to be filled in.
  const variables = Object.entries(mcpConfig?.env ?? {});
  return (
    <Modal
      open
      width="wide"
      onClose={onClose}
      title={
        <span className={styles.title}>
          {name || "MCP 连接器"}
          {official && <OfficialBadge />}
          {installed && <InstalledBadge />}
          <Badge tone="secondary">MCP</Badge>
        </span>
      }
      subtitle={[
        author || "砚羽官方",
        `v${version}`,
        `${compactNum(installs)} 安装`,
        category || "工具",
      ].join(" · ")}
      footer={
        <>
          <Button onClick={onClose}>关闭</Button>
          {installed && (
            <Button icon={<Plug />} onClick={onGoMine}>
              去测试连接
            </Button>
          )}
          <Button
            variant="primary"
            icon={installed ? undefined : <Download />}
            disabled={installed}
            busy={installing}
            busyText="安装中…"
            // The second click of two may fall on a configuration that nobody has read.
            onClick={({ detail }) => detail < 2 && onInstall()}
          >
            {installed ? "已安装" : "一键安装"}
          </Button>
        </>
      }
    >
      <Form>
        <p className={styles.desc}>{item.description}</p>
        <FactList facts={facts} />
        {variables.length > 0 && (
          <DetailPart title="环境变量">
            <FactList
              facts={variables.map(([variable, value]) => [
                variable,
                value ? "（已提供）" : "（待填写）",
              ])}
            />
          </DetailPart>
        )}
        <DetailPart
          title="mcpConfig"
          action={
            <Button
              size="sm"
              variant="quiet"
              icon={<Copy />}
              disabled={!json}
              onClick={() => json && onCopy(json)}
            >
              复制 JSON
            </Button>
          }
        >
          <Note>安装时写入本机连接器配置；也可复制后粘贴到其它 MCP 客户端</Note>
          <Well>
            <JsonBlock label="mcpConfig" text={json ?? "（该条目未提供 mcpConfig）"} />
          </Well>
        </DetailPart>
        {result && (
          <Outcome kind={result.ok ? "success" : "error"}>
            {result.ok ? "已安装，到「我的连接器」点「测试」即可列出工具" : result.message}
          </Outcome>
        )}
        <Note icon={<Zap aria-hidden />}>
          连接器安装后默认启用；stdio
          连接器会在测试/调用时启动本地子进程，请确认命令来源可信。只填写本机可信服务的密钥类
          header。
        </Note>
      </Form>
    </Modal>
  );
}
