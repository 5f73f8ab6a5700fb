/*
 * Renders the form for adding or editing one image provider. It keeps no field values itself: each
 * edit leaves as a partial through onChange and comes back from the parent in form. On each render
 * the form is also turned into a draft, the record that would be saved, whose id and key steer the
 * test button. Saving and testing have separate gates: saving needs a savable protocol, a name, an
 * address and a model, while testing needs the address and, where lacksKey says so, the key.
 */
import { Check, PlugZap, X } from "lucide-react";
import { useEffect, useRef } from "react";
import { GATEWAY_KEY_PREFIX } from "../../../../../shared/brand.ts";
import { lacksKey } from "../../../../../shared/channels.ts";
import type { TestProviderResult } from "../../../../../shared/types/settings.ts";
import { endsWithRun, useKeepsSecrets } from "../../../stores/settings/useKeepsSecrets.ts";
import { Button } from "../../../widgets/Button.tsx";
import { Field } from "../../../widgets/Field.tsx";
import { Form, FormActions, FormRow } from "../../../widgets/Form.tsx";
import { IconButton } from "../../../widgets/IconButton.tsx";
import { Notice } from "../../../widgets/Notice.tsx";
import { PasswordInput } from "../../../widgets/PasswordInput.tsx";
import { ResultLine } from "../../../widgets/ResultLine.tsx";
import { Select } from "../../../widgets/Select.tsx";
import { SwitchRow } from "../../../widgets/SwitchRow.tsx";
import { TextArea, TextField } from "../../../widgets/TextField.tsx";
import { TitledCard } from "../../../widgets/TitledCard.tsx";
import { unfilled } from "../../../widgets/unfilled.ts";
import { useFocusReturn } from "../../../widgets/useFocusReturn.ts";
import { ChipRow } from "../ChipRow.tsx";
import { imageNotes } from "../providerNotes.ts";
import { testResultText } from "../testChannel.ts";
import {
  BASE_URL_SUGGESTIONS,
  draftOf,
  type ImageForm,
  MODEL_SUGGESTIONS,
  missingIn,
  PROTOCOLS,
} from "./imageProviders.ts";

/**
 * Protocols that cannot be saved stay in the list and can be chosen, so that their description and
 * the warning can explain why. Stability AI, for example, is listed as "Stability AI（暂不支持保存）".
 */
const PROTOCOL_OPTIONS = PROTOCOLS.map(({ id, label, savable }) => ({
  value: id,
  label: savable ? label : `${label}（暂不支持保存）`,
}));

export function ImageProviderForm({
  form,
  onChange,
  saving,
  testing,
  result,
  onTest,
  onCancel,
  onSave,
}: {
  /**
   * Texts are as typed, blanks included. Trimming happens in draftOf, so the fields don't change
   * under the cursor.
   */
  form: ImageForm;
  /**
   * Takes only the changed fields; the parent merges them over the rest.
   */
  onChange: (fields: Partial<ImageForm>) => void;
  /**
   * Makes the save button busy. The parent's save also returns at once while it is true.
   */
  saving: boolean;
  /** The provider that is being tested, this one or another. */
  testing: string | null;
  /**
   * Null unless the latest test result belongs to the id of this form's draft.
   */
  result: TestProviderResult | null;
  onTest: () => void;
  onCancel: () => void;
  onSave: () => void;
}) {
  // Lets the mount effect below put the cursor into the first field.
  const nameField = useRef<HTMLInputElement>(null);
  // Undefined for an id that PROTOCOLS lacks. The hint is then left out and the warning about
  // saving appears, because a missing savable counts as false.
  const protocol = PROTOCOLS.find(({ id }) => id === form.protocol);
  // A new provider has no id yet and gets the "image-preview" one here, the same id under which
  // the parent tests it. That match is what lets the busy state and the result find their way back
  // to this form.
  const draft = draftOf(form);
  // Decides whether the texts about the key may say that it is kept on this machine. They must not
  // promise that when it is false, so the hint changes its wording.
  const keepsSecrets = useKeepsSecrets();
  useFocusReturn();

  // Runs once per mount, so typing doesn't pull the focus back to the name. The parent keys this
  // form by editingId: switching to another provider mounts it anew and focuses the name again.
  useEffect(() => {
    nameField.current?.focus();
  }, []);

  // The test button is disabled while any provider is tested but busy only for its own: with
  // testing at "image-3", a form for "image-4" shows it disabled without the busy state. Spreading
  // a false lacksKey adds nothing, so a key is asked for only where it is needed. The chips offer
  // the first four of the seven suggested models; the text field offers them all.
  return (
    <TitledCard
      title={form.editingId ? "编辑生图通道" : "新增生图通道"}
      desc={`密钥${keepsSecrets ? "只保存在本机，" : ""}不会上传。`}
      action={<IconButton icon={<X />} label="关闭表单" onClick={onCancel} />}
    >
      <Form>
        <FormRow>
          <Field label="供应商名称">
            <TextField
              ref={nameField}
              placeholder="如：我的 Flux 中转"
              value={form.name}
              onChange={(name) => onChange({ name })}
            />
          </Field>
          <Field label="接口协议" hint={protocol?.desc}>
            <Select
              value={form.protocol}
              options={PROTOCOL_OPTIONS}
              onChange={(next) => onChange({ protocol: next })}
            />
          </Field>
        </FormRow>
        <Field label="API 地址">
          <TextField
            code
            placeholder="https://api.example.com/v1"
            value={form.address}
            onChange={(address) => onChange({ address })}
          />
          <ChipRow
            chips={BASE_URL_SUGGESTIONS}
            value={form.address}
            onPick={(address) => onChange({ address })}
          />
        </Field>
        <Field
          label="API Key"
          hint={`${keepsSecrets ? "只保存在本机" : endsWithRun("密钥")}；留空表示稍后填写`}
        >
          <PasswordInput
            placeholder={`${GATEWAY_KEY_PREFIX}…`}
            value={form.apiKey}
            onChange={(apiKey) => onChange({ apiKey })}
          />
        </Field>
        <Field label="模型名">
          <TextField
            code
            placeholder="gpt-image-2"
            suggestions={MODEL_SUGGESTIONS}
            value={form.model}
            onChange={(model) => onChange({ model })}
          />
          <ChipRow
            chips={MODEL_SUGGESTIONS.slice(0, 4).map((value) => ({ label: value, value }))}
            value={form.model}
            onPick={(model) => onChange({ model })}
          />
        </Field>
        <Field label="说明">
          <TextArea
            savedBy={imageNotes}
            rows={2}
            placeholder="备注用途、额度或价格（仅本机保存）"
            value={form.note}
            onChange={(note) => onChange({ note })}
          />
        </Field>
        <SwitchRow
          label="启用该通道"
          hint="停用后仍保留配置，但不会被生图流程选用"
          aria-label="启用该生图通道"
          checked={form.enabled}
          onChange={(enabled) => onChange({ enabled })}
        />
        {!protocol?.savable && (
          <Notice tone="warning">
            当前协议暂不支持直接保存：砚羽桌面端统一按 OpenAI 兼容协议调用。请使用兼容网关包一层。
          </Notice>
        )}
        {result && (
          <ResultLine ok={result.ok} hint={result.advice}>
            {testResultText(result)}
          </ResultLine>
        )}
        <FormActions
          end={
            <>
              <Button onClick={onCancel}>取消</Button>
              <Button
                variant="primary"
                icon={<Check />}
                missing={missingIn(form)}
                busy={saving}
                busyText="保存中…"
                onClick={onSave}
              >
                保存通道
              </Button>
            </>
          }
        >
          <Button
            icon={<PlugZap />}
            busy={testing === draft.id}
            disabled={testing !== null}
            missing={unfilled({
              "API 地址": form.address,
              ...(lacksKey(draft) && { "API Key": form.apiKey }),
            })}
            onClick={onTest}
          >
            测试连通性
          </Button>
        </FormActions>
      </Form>
    </TitledCard>
  );
}
