import { Check, ShieldCheck, X } from "lucide-react";
import { useState } from "react";
import { messageOf } from "../../../../../shared/messageOf.ts";
import type { DoubaoAccount } from "../../../../../shared/types/doubao.ts";
import { api } from "../../../api/bridge.ts";
import { endsWithRun, useKeepsSecrets } from "../../../stores/settings/useKeepsSecrets.ts";
import { useToast } from "../../../stores/ui/ui.ts";
import { Button } from "../../../widgets/Button.tsx";
import { Field } from "../../../widgets/Field.tsx";
import { Form, FormActions } from "../../../widgets/Form.tsx";
import { Modal } from "../../../widgets/Modal.tsx";
import { Note } from "../../../widgets/Note.tsx";
import { TextArea, TextField } from "../../../widgets/TextField.tsx";
import { unfilled } from "../../../widgets/unfilled.ts";

export function AddDoubaoAccountModal({
  open,
  onClose,
  onAdded,
}: {
  open: boolean;
  onClose: () => void;
  onAdded: (list: DoubaoAccount[]) => void;
}) {
  const toast = useToast();
  const keepsSecrets = useKeepsSecrets();
  const [name, setName] = useState("");
  const [cookie, setCookie] = useState("");
  const [saving, setSaving] = useState(false);

  async function save() {
    setSaving(true);
    try {
      onAdded(await api.doubao.addAccount({ name: name.trim(), cookie: cookie.trim() }));
    } catch (error) {
      toast(messageOf(error, "添加账号失败"), "error");
    }
    setSaving(false);
  }

  return (
    <Modal
      open={open}
      onClose={onClose}
      title="新增豆包账号"
      footer={
        <>
          <Button disabled={saving} onClick={onClose}>
            取消
          </Button>
          <Button
            variant="primary"
            icon={<Check />}
            missing={unfilled({ Cookie: cookie })}
            busy={saving}
            busyText="保存中…"
            onClick={() => void save()}
          >
            保存账号
          </Button>
        </>
      }
    >
      <Form>
        <Field label="账号名称" hint="留空会自动命名为「豆包账号 N」">
          <TextField placeholder="如：豆包主号 / 备用号" value={name} onChange={setName} />
        </Field>
        <Field
          label="Cookie"
          hint="获取方式：浏览器登录豆包 → F12 → Network → 任选一个请求 → 复制 Request Headers 里的 Cookie 整行。"
        >
          <TextArea
            savedBy="nobody"
            code
            rows={5}
            aria-label="豆包 Cookie"
            placeholder="从豆包网页开发者工具复制完整 Cookie（需包含会话字段）"
            value={cookie}
            onChange={setCookie}
          />
        </Field>
        <Note icon={<ShieldCheck aria-hidden />} tone={keepsSecrets ? "success" : "warning"}>
          Cookie 等价于账号登录态，请勿分享给他人；
          {keepsSecrets
            ? "本应用用系统安全存储加密后写入本机 userData/data/doubao.json"
            : endsWithRun("Cookie ")}
          ，界面与接口只显示脱敏值。
        </Note>
        <FormActions end={<Note icon={<X aria-hidden />}>不填写也可先用「网页接管」模式</Note>}>
          <Button
            onClick={() => api.doubao.openWeb().catch(() => toast("打开豆包网页失败", "error"))}
          >
            打开豆包网页登录
          </Button>
        </FormActions>
      </Form>
    </Modal>
  );
}
