import { Check, Clock, Download, ExternalLink, Plug, Sparkles, Tag, Users } from "lucide-react";
import type { OfficialMarketItem } from "../../../../../shared/types/official.ts";
import { PAGE_LABEL } from "../../../shell/pageLabels.ts";
import { compactNum } from "../../../text/format.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { BadgeRow, FactRow } from "../../../widgets/BadgeRow.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { DetailDrawer } from "../../../widgets/DetailDrawer.tsx";
import { DetailPart } from "../../../widgets/DetailPart.tsx";
import { Outcome } from "../../../widgets/Outcome.tsx";
import { QuotedMarkdown } from "../QuotedMarkdown.tsx";
import { bylineOf, displayTags, fmtDate } from "./itemView.ts";
import { McpConfigPart } from "./McpConfigPart.tsx";
import { OfficialGlyph, RankBadges } from "./OfficialCard.tsx";
import type { InstallResult } from "./useOfficialDetail.ts";

const TAGS_SHOWN = 4;

export interface OfficialDetailDrawerProps {
  /** Missing while it is on its way. */
  item: OfficialMarketItem | null;
  installing: boolean;
  result: InstallResult | null;
  onClose: () => void;
  onInstall: () => void;
  onOpenSite: (path: string) => void;
}

export function OfficialDetailDrawer({ item, onClose, ...install }: OfficialDetailDrawerProps) {
  return (
    <DetailDrawer
      label={`官网技能详情 · ${item?.name ?? ""}`}
      loading={!item && "拉取官网技能详情…"}
      glyph={item && <OfficialGlyph item={item} large />}
      name={item?.name ?? ""}
      byline={item && bylineOf(item)}
      footer={item && <InstallFoot item={item} {...install} />}
      onClose={onClose}
    >
      {item && <ItemBody item={item} />}
      {item && install.result && (
        <Outcome kind={install.result.kind}>{install.result.message}</Outcome>
      )}
    </DetailDrawer>
  );
}

function ItemBody({ item }: { item: OfficialMarketItem }) {
  const { type, version, category, description, details, publishedAt, mcpConfig } = item;
  return (
    <>
      <BadgeRow>
        <Badge soft icon={<Tag />}>
          {category || "其他"}
        </Badge>
        <RankBadges item={item} />
        {type === "mcp" && <Badge tone="secondary">MCP</Badge>}
        {displayTags(item)
          .slice(0, TAGS_SHOWN)
          .map((tag) => (
            <Badge key={tag}>{tag}</Badge>
          ))}
      </BadgeRow>
      <FactRow>
        <span>
          <Tag aria-hidden />v{version}
        </span>
        <span>
          <Users aria-hidden />
          {compactNum(item.installs ?? 0)} 安装
        </span>
        <span>
          <Download aria-hidden />
          {compactNum(item.downloads ?? 0)} 下载
        </span>
        {publishedAt && (
          <span>
            <Clock aria-hidden />
            发布 {fmtDate(publishedAt)}
          </span>
        )}
      </FactRow>
      <p>{description}</p>
      <DetailPart icon={<Sparkles aria-hidden />} title="详细介绍">
        <QuotedMarkdown text={details?.trim() || description} />
      </DetailPart>
      {type === "mcp" && mcpConfig && <McpConfigPart config={mcpConfig} />}
    </>
  );
}

function InstallFoot({
  item,
  installing,
  result,
  onInstall,
  onOpenSite,
}: { item: OfficialMarketItem } & Omit<OfficialDetailDrawerProps, "item" | "onClose">) {
  const isMcp = item.type === "mcp";
  const isInstalled = result?.kind === "success";
  const Icon = isMcp ? Plug : Download;
  const label = isMcp ? "添加到连接器" : "安装到本机";
  const doneLabel = isMcp ? "已添加" : "已安装";
  return (
    <>
      <p>{hintFor(item, isInstalled)}</p>
      <Button icon={<ExternalLink />} onClick={() => onOpenSite("/skills")}>
        官网查看
      </Button>
      <Button
        variant="primary"
        icon={isInstalled ? <Check /> : <Icon />}
        disabled={isInstalled}
        busy={installing}
        busyText="处理中…"
        // The second click of two may fall on a configuration that nobody has read.
        onClick={({ detail }) => detail < 2 && onInstall()}
      >
        {isInstalled ? doneLabel : label}
      </Button>
    </>
  );
}

function hintFor({ type, downloadUrl }: OfficialMarketItem, isInstalled: boolean): string {
  if (type === "mcp")
    return `写入本机 MCP 连接器，安装后请到「${PAGE_LABEL.settings} → 连接器（MCP）」测试连接。`;
  return downloadUrl || isInstalled
    ? "安装到本机技能目录，可在会话中直接调用。"
    : "如果官网还没有上传技能包，点击安装会给出提示，待官网补充后即可安装。";
}
