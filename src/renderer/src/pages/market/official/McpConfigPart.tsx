import { Cable, Check, Copy } from "lucide-react";
import type { OfficialMcpConfig } from "../../../../../shared/types/official.ts";
import { copyAndTell } from "../../../stores/ui/copyAndTell.ts";
import { Button } from "../../../widgets/Button.tsx";
import { DetailPart, JsonBlock, Well } from "../../../widgets/DetailPart.tsx";
import { type Fact, FactList } from "../../../widgets/FactList.tsx";
import { useMoment } from "../../../widgets/useMoment.ts";
import styles from "./McpConfigPart.module.css";

const COPIED_MS = 1600;

/** How a connector of the market is run, in words and as it is stored. */
export function McpConfigPart({ config }: { config: OfficialMcpConfig }) {
  const [copied, setCopied] = useMoment(COPIED_MS);
  const json = JSON.stringify(config, null, 2);

  async function copyJson() {
    setCopied(await copyAndTell(json, "MCP 配置 JSON 已复制", "复制失败，请手动选择配置文本"));
  }

  const { transport = "", command, args = [], url, env = {}, usage } = config;
  const facts: Fact[] = [
    ["传输方式", transport.toUpperCase()],
    ["启动命令", [command, ...args].filter(Boolean).join(" ")],
    ["服务地址", url],
    ["环境变量", Object.keys(env).join(" / ")],
  ];
  return (
    <DetailPart
      icon={<Cable aria-hidden />}
      title="连接配置"
      action={
        <Button
          size="sm"
          variant="quiet"
          icon={copied ? <Check /> : <Copy />}
          onClick={() => void copyJson()}
        >
          {copied ? "已复制" : "复制 JSON"}
        </Button>
      }
    >
      <Well>
        <FactList
          className={styles.facts}
          facts={facts.filter(([label, value]) => value || label === "传输方式")}
        />
        {usage && <p className={styles.usage}>{usage}</p>}
        <JsonBlock label="mcpConfig JSON" text={json} />
      </Well>
    </DetailPart>
  );
}
