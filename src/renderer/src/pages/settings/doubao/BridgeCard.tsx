import { Check, TriangleAlert } from "lucide-react";
import { useState } from "react";
import type { DoubaoConfig } from "../../../../../shared/types/doubao.ts";
import { endsWithRun, useKeepsSecrets } from "../../../stores/settings/useKeepsSecrets.ts";
import { useToast } from "../../../stores/ui/ui.ts";
import { Button } from "../../../widgets/Button.tsx";
import { ExternalLink } from "../../../widgets/ExternalLink.tsx";
import { Note } from "../../../widgets/Note.tsx";
import { TextField } from "../../../widgets/TextField.tsx";
import { TitledCard } from "../../../widgets/TitledCard.tsx";
import styles from "./BridgeCard.module.css";
import { BRIDGE_PROJECTS, DEFAULT_BRIDGE, needsBridge, normalizeBridgeUrl } from "./doubaoText.ts";
import type { SaveConfig } from "./ModeChooser.tsx";

export function BridgeCard({ config, onSave }: { config: DoubaoConfig; onSave: SaveConfig }) {
  const toast = useToast();
  const keepsSecrets = useKeepsSecrets();
  const stored = config.bridgeBaseUrl ?? "";
  /** Null while the field shows the stored address. */
  const [typed, setTyped] = useState<string | null>(null);
  const [saving, setSaving] = useState(false);
  const draft = typed ?? stored;

  async function saveBridge() {
    const { ok, url, message } = normalizeBridgeUrl(draft);
    if (!ok) {
      toast(message, "error");
      return;
    }
    setSaving(true);
    const tip = url ? "桥接地址已保存" : message;
    const saved = await onSave({ bridgeBaseUrl: url }, tip);
    // An address that wasn't saved stays in the field.
    setTyped(saved ? null : url);
    setSaving(false);
  }

  return (
    <TitledCard
      title="本地桥接地址"
      desc="桌面端会把提示词 POST 到 {bridge}/v1/videos/generations，并用账号 Cookie 轮询；健康检查走 {bridge}/health。"
    >
      <div className={styles.line}>
        <TextField
          code
          aria-label="本地桥接地址"
          placeholder={DEFAULT_BRIDGE}
          value={draft}
          onChange={setTyped}
        />
        <Button variant="primary" icon={<Check />} busy={saving} onClick={() => void saveBridge()}>
          保存地址
        </Button>
        <Button onClick={() => setTyped(DEFAULT_BRIDGE)}>填入默认</Button>
      </div>
      {needsBridge(config) && (
        <Note icon={<TriangleAlert aria-hidden />} tone="warning">
          未填写桥接地址时，本通道会退化为「网页接管」，不会自动出片。
        </Note>
      )}
      <details className={styles.help}>
        <summary>桥接需要自己部署（点开看说明）</summary>
        <p>
          豆包（doubao.com / dola.com）只对网页与 App 用户开放视频生成，没有第三方「免费视频
          API」。可行做法是在本机跑一个 Cookie 桥接服务，把网页接口包装成 OpenAI
          风格端点，再让桌面端调用它：
        </p>
        <ul>
          {BRIDGE_PROJECTS.map(({ name, url, desc }) => (
            <li key={name}>
              <ExternalLink href={url}>{name}</ExternalLink>
              {desc}
            </li>
          ))}
          <li>
            <ExternalLink href="https://www.volcengine.com/docs/82379">
              火山引擎 Seedance 免费额度
            </ExternalLink>
            ：官方 API 的每日免费额度（仍需开通账号）
          </li>
        </ul>
        <p>
          填写的地址保存在本机（userData/data/doubao.json）；
          {keepsSecrets ? "账号 Cookie 通过系统安全存储加密" : endsWithRun("账号 Cookie ")}
          ，接口只返回脱敏值。
        </p>
      </details>
    </TitledCard>
  );
}
