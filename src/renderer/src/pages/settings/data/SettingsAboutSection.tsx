import { ExternalLink as External, Plug, RefreshCw, Store } from "lucide-react";
import { BRAND } from "../../../../../shared/brand.ts";
import { isWebAddress } from "../../../../../shared/isWebAddress.ts";
import type { OfficialStatus } from "../../../../../shared/types/official.ts";
import { BrandMark } from "../../../shell/BrandMark.tsx";
import { PAGE_LABEL } from "../../../shell/pageLabels.ts";
import { go } from "../../../shell/router.ts";
import { onlineText, useOpenSite } from "../../../stores/official/site.ts";
import { useOfficialStatus } from "../../../stores/official/useOfficialStatus.ts";
import { useUpdateCheck } from "../../../stores/updates/useUpdateCheck.ts";
import { useTimeAgo } from "../../../text/useTimeAgo.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { ExternalLink } from "../../../widgets/ExternalLink.tsx";
import { FactList } from "../../../widgets/FactList.tsx";
import { FormActions } from "../../../widgets/Form.tsx";
import { Row } from "../../../widgets/Row.tsx";
import { Section } from "../../../widgets/Section.tsx";
import { TitledCard } from "../../../widgets/TitledCard.tsx";
import { ToneDot } from "../../../widgets/ToneDot.tsx";
import type { Tone } from "../../../widgets/tone.ts";
import styles from "./SettingsAboutSection.module.css";

const SITE_LINKS = [
  { label: "官网首页", path: "", hint: BRAND.siteUrl },
  { label: "技能市场", path: "/skills", hint: "官方 Skill 与 MCP" },
  { label: "文档", path: "/docs", hint: "API 与使用说明" },
];

export function SettingsAboutSection() {
  const timeAgo = useTimeAgo();
  const openSite = useOpenSite();
  const { status, loading, refresh } = useOfficialStatus();
  const { update, checking, check } = useUpdateCheck();

  const downloadUrl = update?.downloadUrl ?? "";
  return (
    <Section
      title="关于砚羽 / 官网"
      aside={<StatusBadge status={status} loading={loading} />}
      desc="官网 · 技能市场 · 文档 · 版本与更新"
    >
      <TitledCard
        title={
          <span className={styles.brand}>
            <BrandMark size={34} />
            <span>
              {BRAND.productName} <small>v{BRAND.version}</small>
            </span>
          </span>
        }
      >
        <div className={styles.slogans}>
          <p>{BRAND.slogan}</p>
          <p lang="en">{BRAND.sloganEn}</p>
        </div>
        <p className={styles.desc}>
          短剧 / 漫剧 / 长篇小说 AI
          创作工作台。官方技能市场已上线，安装技能后可直接在会话与工作台调用。
        </p>
        <FormActions>
          <Button variant="primary" icon={<Store />} onClick={go.market}>
            打开技能市场
          </Button>
          <Button icon={<Plug />} onClick={go.mcp}>
            {PAGE_LABEL.mcp}
          </Button>
          <Button variant="quiet" endIcon={<External />} onClick={() => void openSite()}>
            访问官网
          </Button>
        </FormActions>
      </TitledCard>
      <TitledCard title="官网与更新">
        <div className={styles.links}>
          {SITE_LINKS.map(({ label, path, hint }) => (
            <Row
              key={label}
              title={label}
              detail={hint}
              tooltip={`${BRAND.siteUrl}${path}`}
              trailing={<External aria-hidden />}
              onPress={() => void openSite(path || undefined)}
            />
          ))}
        </div>
        <FactList
          facts={[
            ["桌面版本", `v${BRAND.version}`],
            ["最新版本", update ? `v${update.latestVersion}` : "—"],
            ["官网 API", status?.baseUrl || BRAND.siteUrl],
          ]}
        />
        {update && (
          <p className={styles.result} data-tone={update.available ? "warning" : "success"}>
            {update.available ? `发现新版本 v${update.latestVersion}` : "已是最新版本"}
            {update.checkedAt && ` · 检查于 ${timeAgo(update.checkedAt)}`}
          </p>
        )}
        <FormActions
          end={
            <Button
              icon={<RefreshCw />}
              busy={checking}
              busyText="检查中…"
              onClick={() => void check()}
            >
              检查更新
            </Button>
          }
        >
          {status && !status.ok && !loading && <Button onClick={() => void refresh()}>重试</Button>}
          {isWebAddress(downloadUrl) && <ExternalLink href={downloadUrl}>下载地址 </ExternalLink>}
        </FormActions>
      </TitledCard>
    </Section>
  );
}

function StatusBadge({ status, loading }: { status: OfficialStatus | null; loading: boolean }) {
  let tone: Tone = "neutral";
  let text = "检测官网…";
  if (status?.ok) {
    tone = "success";
    text = onlineText(status);
  } else if (status || !loading) {
    tone = "danger";
    text = "官网不可达";
  }
  return (
    <span role="status">
      <Badge soft tone={tone} icon={<ToneDot />}>
        {text}
      </Badge>
    </span>
  );
}
