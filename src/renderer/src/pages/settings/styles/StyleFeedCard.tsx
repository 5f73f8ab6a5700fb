import { Check, TriangleAlert } from "lucide-react";
import { useEffect, useState } from "react";
import type { StyleCatalog } from "../../../../../shared/types/catalog.ts";
import { useSettings } from "../../../stores/settings/settings.ts";
import { useSavePatch } from "../../../stores/settings/useSavePatch.ts";
import { useToast } from "../../../stores/ui/ui.ts";
import { localDateTime } from "../../../text/format.ts";
import { useTimeAgo } from "../../../text/useTimeAgo.ts";
import { withScheme } from "../../../text/withScheme.ts";
import { Button } from "../../../widgets/Button.tsx";
import { Card } from "../../../widgets/Card.tsx";
import { Field } from "../../../widgets/Field.tsx";
import { Note } from "../../../widgets/Note.tsx";
import { TextField } from "../../../widgets/TextField.tsx";
import styles from "./StyleFeedCard.module.css";

/** Where the synced presets come from, and when they last did. */
export function StyleFeedCard({ catalog }: { catalog: StyleCatalog | null }) {
  const timeAgo = useTimeAgo();
  const stored = useSettings(({ settings }) => settings?.styleFeedUrl ?? "");
  const patch = useSavePatch();
  const toast = useToast();
  const [address, setAddress] = useState(stored);
  const [saving, setSaving] = useState(false);
  const { syncedAt, error } = catalog ?? {};

  useEffect(() => setAddress(stored), [stored]);

  async function saveFeed() {
    const styleFeedUrl = withScheme(address);
    setSaving(true);
    if (await patch({ styleFeedUrl })) {
      toast(styleFeedUrl ? "风格下发接口已保存" : "已清空接口地址（改用官网的风格库）", "success");
    }
    setSaving(false);
  }

  return (
    <Card className={styles.card}>
      <Field label="风格下发接口（Feed URL）" hint="留空则使用官网的风格库，支持随时更换。">
        <div className={styles.line}>
          <TextField
            code
            placeholder="https://example.com/api/style-presets"
            value={address}
            onChange={setAddress}
          />
          <Button
            icon={<Check />}
            missing={address.trim() === stored && "地址没有改动"}
            busy={saving}
            busyText="保存中…"
            onClick={() => void saveFeed()}
          >
            保存地址
          </Button>
        </div>
      </Field>
      <p className={styles.fact}>
        生效地址：<code>{catalog?.feedUrl || stored || "（未配置，使用官网的风格库）"}</code>
      </p>
      {error ? (
        <Note icon={<TriangleAlert aria-hidden />} tone="warning">
          同步失败：{error}
        </Note>
      ) : (
        <p className={styles.fact}>
          最后同步：{syncedAt ? `${timeAgo(syncedAt)} · ${localDateTime(syncedAt)}` : "—"}
        </p>
      )}
    </Card>
  );
}
