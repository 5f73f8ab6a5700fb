import { useState } from "react";
import { PAGE_LABEL } from "../../../shell/pageLabels.ts";
import { go } from "../../../shell/router.ts";
import { Button } from "../../../widgets/Button.tsx";
import { FactList } from "../../../widgets/FactList.tsx";
import { Form } from "../../../widgets/Form.tsx";
import { Notice } from "../../../widgets/Notice.tsx";
import { SwitchRow } from "../../../widgets/SwitchRow.tsx";
import type { ChannelCatalogEntry } from "../chat/channelCatalog.ts";
import { DeleteChannelDialog } from "../chat/DeleteChannelDialog.tsx";
import type { ConfigStepProps } from "./ConfigStep.tsx";
import { isGatewayEntry } from "./channelForm.ts";

export function OtherPanel({ meta, editing, form, onChange, onClose }: ConfigStepProps) {
  const [deleteOpen, setDeleteOpen] = useState(false);
  const isGateway = isGatewayEntry(meta);

  function goAccount() {
    onClose();
    go.account();
  }

  return (
    <Form>
      <SwitchRow
        label="启用渠道"
        hint="停用后保留配置与密钥，但不会参与模型调用。"
        checked={form.enabled}
        onChange={(enabled) => onChange({ enabled })}
      />
      <FactList
        facts={[
          ["渠道 ID", editing?.id ?? meta.id],
          ["来源", isGateway ? "砚羽账号网关" : sourceOf(meta)],
          ["协议", "OpenAI 兼容（/chat/completions）"],
        ]}
      />
      <Notice
        title="删除渠道"
        action={
          isGateway ? (
            <Button onClick={goAccount}>去账号页管理</Button>
          ) : (
            <Button variant="danger" disabled={!editing} onClick={() => setDeleteOpen(true)}>
              删除渠道
            </Button>
          )
        }
      >
        {isGateway
          ? `砚羽网关渠道由「${PAGE_LABEL.account}」页统一管理：请在账号页解绑或重新绑定密钥，这里不做删除。`
          : editing
            ? "删除后需重新填写 API Key 才能恢复；已生成内容不受影响。"
            : "渠道尚未保存，无需删除。"}
      </Notice>
      <DeleteChannelDialog
        channel={deleteOpen && editing ? editing : null}
        onClose={() => setDeleteOpen(false)}
        onDeleted={onClose}
      />
    </Form>
  );
}

function sourceOf({ preset, category }: ChannelCatalogEntry): string {
  if (preset) return "官方预设";
  return category === "自定义" ? "自定义接入" : "内置目录";
}
