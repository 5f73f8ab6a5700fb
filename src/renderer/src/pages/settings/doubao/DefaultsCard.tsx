import { Check, SlidersHorizontal } from "lucide-react";
import { useEffect, useState } from "react";
import type { DoubaoConfig } from "../../../../../shared/types/doubao.ts";
import { DOUBAO_MODEL_PRESETS } from "../../../stores/doubao/modelPresets.ts";
import { Button } from "../../../widgets/Button.tsx";
import { Field } from "../../../widgets/Field.tsx";
import { Form, FormRow } from "../../../widgets/Form.tsx";
import { Select } from "../../../widgets/Select.tsx";
import { TextField } from "../../../widgets/TextField.tsx";
import { TitledCard } from "../../../widgets/TitledCard.tsx";
import { ChipRow } from "../ChipRow.tsx";
import { VIDEO_DURATIONS, VIDEO_RATIOS, withStored } from "../videoOptions.ts";
import type { SaveConfig } from "./ModeChooser.tsx";

const [DEFAULT_MODEL] = DOUBAO_MODEL_PRESETS;

type Defaults = Pick<DoubaoConfig, "model" | "ratio" | "durationSec">;

const UNKNOWN: Defaults = { model: "", ratio: "16:9", durationSec: 10 };

export function DefaultsCard({
  config,
  onSave,
}: {
  config: DoubaoConfig | null;
  onSave: SaveConfig;
}) {
  const [defaults, setDefaults] = useState<Defaults>(config ?? UNKNOWN);
  const [saving, setSaving] = useState(false);
  const { model, ratio, durationSec } = defaults;

  // What the core answers takes the place of what was edited.
  useEffect(() => setDefaults(config ?? UNKNOWN), [config]);

  function change(fields: Partial<Defaults>) {
    if (config) setDefaults({ ...defaults, ...fields });
  }

  async function saveDefaults() {
    if (!config) return;
    setSaving(true);
    const patch = { model: model.trim() || DEFAULT_MODEL, ratio, durationSec };
    await onSave(patch, "默认模型与比例已保存");
    setSaving(false);
  }

  return (
    <TitledCard
      icon={<SlidersHorizontal aria-hidden />}
      title="默认生成参数"
      desc="任务创建时自动带入；模型名可自由输入（豆包/网关命名不一致时以实际可用为准）。"
    >
      <Form>
        <Field label="默认模型">
          <TextField
            code
            aria-label="豆包默认模型"
            placeholder={DEFAULT_MODEL}
            suggestions={DOUBAO_MODEL_PRESETS}
            value={model}
            onChange={(next) => change({ model: next })}
          />
          <ChipRow
            chips={DOUBAO_MODEL_PRESETS.map((value) => ({ label: value, value }))}
            value={model}
            onPick={(next) => change({ model: next })}
          />
        </Field>
        <FormRow>
          <Field label="默认比例">
            <Select
              aria-label="豆包默认比例"
              value={ratio}
              options={withStored(VIDEO_RATIOS, ratio)}
              onChange={(next) => change({ ratio: next })}
            />
          </Field>
          <Field label="默认时长">
            <Select
              aria-label="豆包默认时长"
              value={String(durationSec)}
              options={withStored(VIDEO_DURATIONS, String(durationSec))}
              onChange={(seconds) => change({ durationSec: Number(seconds) })}
            />
          </Field>
        </FormRow>
        <Button icon={<Check />} busy={saving} onClick={() => void saveDefaults()}>
          保存默认值
        </Button>
      </Form>
    </TitledCard>
  );
}
