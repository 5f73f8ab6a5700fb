import { Puzzle } from "lucide-react";
import { useState } from "react";
import { CAPCUT_DRAFT_SERVICE } from "../../../../../shared/brand.ts";
import type { AppSettings } from "../../../../../shared/types/settings.ts";
import { PAGE_LABEL } from "../../../shell/pageLabels.ts";
import { savedSettings, useSavePatch } from "../../../stores/settings/useSavePatch.ts";
import { withScheme } from "../../../text/withScheme.ts";
import { Field } from "../../../widgets/Field.tsx";
import { Form } from "../../../widgets/Form.tsx";
import { PasswordInput } from "../../../widgets/PasswordInput.tsx";
import { TextArea, TextField } from "../../../widgets/TextField.tsx";
import { TitledCard } from "../../../widgets/TitledCard.tsx";
import styles from "./ExtensionCard.module.css";

/** Services that the creator tools ask. Every change is saved at once. */
export function ExtensionCard({ settings }: { settings: AppSettings }) {
  const patch = useSavePatch();
  const [address, setAddress] = useState(settings.capcutBaseUrl ?? "");
  const [key, setKey] = useState(settings.capcutApiKey ?? "");
  const [feeds, setFeeds] = useState((settings.hotTopicSources ?? []).join("\n"));
  return (
    <TitledCard
      icon={<Puzzle aria-hidden />}
      title={`扩展接口（${PAGE_LABEL.capcut} / 热点源）`}
      desc={
        <>
          {PAGE_LABEL.capcut}默认使用官方托管接口{" "}
          <code className={styles.code}>{CAPCUT_DRAFT_SERVICE}</code>
          ，可改为自建地址；热点数据源填写 JSON feed 地址（兼容 items/data/topics
          数组），留空则使用内置示例热榜。
        </>
      }
    >
      <Form>
        <Field label="CapCut Mate 接口地址">
          <TextField
            code
            placeholder={CAPCUT_DRAFT_SERVICE}
            value={address}
            onChange={(text) => {
              setAddress(text);
              void patch({ capcutBaseUrl: withScheme(text) });
            }}
          />
        </Field>
        <Field label="CapCut Mate 接口 Key（可选）">
          <PasswordInput
            placeholder="如接口需要鉴权再填写"
            value={key}
            onChange={(text) => {
              setKey(text);
              void patch({ capcutApiKey: text });
            }}
          />
        </Field>
        <Field label="热点 JSON 数据源（每行一个地址）">
          <TextArea
            savedBy={savedSettings}
            code
            placeholder="https://example.com/hot.json"
            value={feeds}
            onChange={(text) => {
              setFeeds(text);
              const lines = text.split("\n").map(withScheme);
              void patch({ hotTopicSources: lines.filter(Boolean) });
            }}
          />
        </Field>
      </Form>
    </TitledCard>
  );
}
