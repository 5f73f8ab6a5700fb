import { BookOpen, Settings } from "lucide-react";
import { CAPCUT_DRAFT_HOST, CAPCUT_DRAFT_SERVICE } from "../../../../shared/brand.ts";
import type { CapcutStatus } from "../../../../shared/types/capcut.ts";
import { Badge } from "../../widgets/Badge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { CodeLine } from "../../widgets/CodeLine.tsx";
import { Note } from "../../widgets/Note.tsx";
import { TitledCard } from "../../widgets/TitledCard.tsx";
import styles from "./CapcutIntro.module.css";

/** What a draft holds, and which service makes it. */
export function CapcutIntro({
  status,
  onDocs,
  onSettings,
}: {
  status: CapcutStatus | null;
  onDocs: () => void;
  onSettings: () => void;
}) {
  return (
    <TitledCard
      title="剪映草稿自动化"
      aside={<Badge>CapCut Mate</Badge>}
      action={
        status?.configured ? (
          <Badge soft tone="success">
            接口可用
          </Badge>
        ) : (
          <Badge soft tone="warning">
            接口未确认
          </Badge>
        )
      }
    >
      <div className={styles.columns}>
        <ul className={styles.points}>
          <li>
            把作品的<b>分镜 / 文案 / 时长</b>转成剪映草稿载荷，一键调用接口创建草稿。
          </li>
          <li>
            默认接口 <code>{CAPCUT_DRAFT_HOST}</code>，可在设置中改为自建地址。
          </li>
          <li>
            <b>导出成片可能按量计费</b>，是否导出由你自行决定；砚羽不代收、不强制。
          </li>
          <li>
            接口失败不会丢数据：草稿 JSON 会保存到本地 <code>capcut-payloads/</code>
            ，可按技能文档手动执行。
          </li>
          <li>只走公开 HTTP 接口与本地草稿目录，不注入、不破解剪映客户端。</li>
        </ul>
        <div className={styles.address}>
          <p>当前接口地址</p>
          <CodeLine text={status?.baseUrl || CAPCUT_DRAFT_SERVICE} />
          <div className={styles.actions}>
            <Button size="sm" icon={<BookOpen />} onClick={onDocs}>
              技能文档
            </Button>
            <Button size="sm" icon={<Settings />} onClick={onSettings}>
              去设置配置接口
            </Button>
          </div>
          <Note>设置路径：设置 → 数据管理 / 豆包附近，新增「剪映接口地址」与 API Key。</Note>
        </div>
      </div>
    </TitledCard>
  );
}
