import { Settings } from "lucide-react";
import { CAPCUT_DRAFT_HOST, CAPCUT_DRAFT_SERVICE } from "../../../../shared/brand.ts";
import type { CapcutDraft, CapcutStatus } from "../../../../shared/types/capcut.ts";
import { Badge } from "../../widgets/Badge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { CodeLine } from "../../widgets/CodeLine.tsx";
import { TitledCard } from "../../widgets/TitledCard.tsx";
import styles from "./CapcutIntro.module.css";
import { hasWorked } from "./draftStatus.ts";

/** Which service makes the drafts, and what to know of it. */
export function CapcutIntro({
  status,
  drafts,
  onSettings,
}: {
  status: CapcutStatus | null;
  drafts: readonly CapcutDraft[];
  onSettings: () => void;
}) {
  const address = status?.baseUrl || CAPCUT_DRAFT_SERVICE;
  const isProven = hasWorked(address, drafts);
  return (
    <TitledCard title="剪映草稿自动化" aside={<Badge>CapCut Mate</Badge>}>
      <div className={styles.address}>
        <p className={styles.head}>
          当前接口地址
          <Badge soft tone={isProven ? "success" : "warning"}>
            {isProven ? "接口可用" : "接口未确认"}
          </Badge>
        </p>
        <CodeLine text={address} />
        <Button size="sm" icon={<Settings />} onClick={onSettings}>
          去设置配置接口
        </Button>
      </div>
      <ul className={styles.points}>
        <li>默认接口 {CAPCUT_DRAFT_HOST}，可在设置中改为自建地址。</li>
        <li>导出成片可能按量计费，是否导出由你自行决定；砚羽不代收、不强制。</li>
        <li>接口失败不会丢数据：草稿内容会留在数据目录里，可按技能文档手动执行。</li>
        <li>只走公开 HTTP 接口与本地草稿目录，不注入、不破解剪映客户端。</li>
      </ul>
    </TitledCard>
  );
}
