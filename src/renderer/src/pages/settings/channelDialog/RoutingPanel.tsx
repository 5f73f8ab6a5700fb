import { Info } from "lucide-react";
import { Badge } from "../../../widgets/Badge.tsx";
import { Field } from "../../../widgets/Field.tsx";
import { Form } from "../../../widgets/Form.tsx";
import { Note } from "../../../widgets/Note.tsx";
import { Select } from "../../../widgets/Select.tsx";
import { SwitchRow } from "../../../widgets/SwitchRow.tsx";
import { TextArea } from "../../../widgets/TextField.tsx";
import { channelNotes } from "../providerNotes.ts";
import type { PanelProps } from "./ConfigStep.tsx";
import { ReservedList } from "./ReservedList.tsx";

export function RoutingPanel({ form, onChange }: PanelProps) {
  const { models, defaultModel, defaultChannel, note } = form;
  return (
    <Form>
      <Note icon={<Info aria-hidden />}>
        本期提供「默认模型 + 默认渠道」；模型别名、按体裁分流等重定向能力为预留项。
      </Note>
      <Field label="默认模型" hint="该渠道被设为默认渠道时，会话、工坊与画布将使用此模型。">
        {models.length > 0 ? (
          <Select
            value={models.includes(defaultModel) ? defaultModel : (models[0] ?? "")}
            options={models.map((name) => ({ value: name, label: name }))}
            onChange={(name) => onChange({ defaultModel: name })}
          />
        ) : (
          <p>请先在「连接与模型」中添加模型</p>
        )}
      </Field>
      <SwitchRow
        label="设为默认渠道"
        hint="默认渠道用于新建会话与创作流水线；随时可在渠道卡片切换。"
        checked={defaultChannel}
        onChange={(next) => onChange({ defaultChannel: next })}
      />
      <Field
        label="备注"
        aside={<Badge soft>本机备忘</Badge>}
        hint="备注只保存在本机，不参与请求，也不写入渠道配置契约。"
      >
        <TextArea
          savedBy={channelNotes}
          placeholder="如「团队中转，月底结算」…"
          value={note}
          onChange={(next) => onChange({ note: next })}
        />
      </Field>
      <ReservedList
        title="预留：模型重定向与映射"
        items={["模型别名映射", "按体裁分流（短剧/漫剧/小说）", "失败自动回退"]}
      />
    </Form>
  );
}
