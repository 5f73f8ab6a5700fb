import { Camera, CreditCard, ExternalLink, LogIn, RotateCw, Trash2, Upload } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import type { AppSettings } from "../../../../shared/types/settings.ts";
import { readFileAsDataUrl } from "../../browser/readFileAsDataUrl.ts";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { go } from "../../shell/router.ts";
import { useAccount } from "../../stores/account/account.ts";
import { accountName } from "../../stores/account/accountName.ts";
import { useSavePatch } from "../../stores/settings/useSavePatch.ts";
import { useToast } from "../../stores/ui/ui.ts";
import { Avatar } from "../../widgets/Avatar.tsx";
import { Badge } from "../../widgets/Badge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { Field } from "../../widgets/Field.tsx";
import { Form } from "../../widgets/Form.tsx";
import { IconButton } from "../../widgets/IconButton.tsx";
import { Notice } from "../../widgets/Notice.tsx";
import { TextField } from "../../widgets/TextField.tsx";
import { TitledCard } from "../../widgets/TitledCard.tsx";
import styles from "./AccountCard.module.css";
import { isImageDataUrl, validateAvatarFile } from "./avatarFile.ts";

const NAME_LENGTH = 24;

export function AccountCard({ settings }: { settings: AppSettings }) {
  const { state, balance, error, refresh } = useAccount();
  const isLoggedIn = state?.loggedIn ?? false;
  const group = balance?.group || state?.user?.group || "default";
  const ownName = settings.profileName?.trim() || accountName(state, "创作者");
  return (
    <TitledCard
      title="砚羽账号"
      aside={<Badge>头像与昵称仅本机保存</Badge>}
      action={
        <Button size="sm" icon={<RotateCw />} onClick={refresh}>
          刷新
        </Button>
      }
    >
      {error && <Notice tone="danger">{error}</Notice>}
      <AvatarRow name={ownName} image={settings.avatarDataUrl} isLoggedIn={isLoggedIn}>
        <div className={styles.name}>
          <h2>{isLoggedIn ? accountName(state, ownName) : "未登录"}</h2>
          {isLoggedIn && state?.user?.username && <span>@{state.user.username}</span>}
          <Badge tone={isLoggedIn ? "success" : "gold"} soft>
            {isLoggedIn ? "已登录" : "未登录"}
          </Badge>
        </div>
        <p className={styles.detail}>
          {isLoggedIn
            ? [`分组 ${group}`, balance?.email].filter(Boolean).join(" · ")
            : `登录砚羽网关后可以充值；再到「${PAGE_LABEL.account}」页粘贴一次模型密钥，就能调用模型。`}
        </p>
      </AvatarRow>
      {isLoggedIn && <Balance />}
      <NicknameForm stored={settings.profileName} />
    </TitledCard>
  );
}

function AvatarRow({
  name,
  image,
  isLoggedIn,
  children,
}: {
  name: string;
  image?: string;
  isLoggedIn: boolean;
  children: React.ReactNode;
}) {
  const save = useSavePatch();
  const toast = useToast();
  const chooser = useRef<HTMLInputElement>(null);
  const [uploading, setUploading] = useState(false);
  const words = image ? "更换头像" : "上传头像";
  const choose = () => chooser.current?.click();

  async function upload(file: File) {
    const { ok, message } = validateAvatarFile(file);
    if (!ok) {
      toast(message, "error");
      return;
    }
    setUploading(true);
    const avatarDataUrl = await readFileAsDataUrl(file).catch(() => null);
    if (avatarDataUrl === null) toast("读取图片失败", "error");
    else if (!isImageDataUrl(avatarDataUrl)) toast("头像数据无效", "error");
    else if (await save({ avatarDataUrl })) toast("头像已更新", "success");
    setUploading(false);
  }

  async function remove() {
    if (await save({ avatarDataUrl: "" })) toast("头像已移除", "success");
  }

  return (
    <div className={styles.person}>
      <div className={styles.avatar} role="img" aria-label="头像预览">
        <Avatar name={name} image={image} size={72} />
      </div>
      <IconButton
        className={styles.camera}
        size="sm"
        icon={<Camera />}
        label="上传或更换头像"
        title={words}
        busy={uploading}
        onClick={choose}
      />
      <input
        ref={chooser}
        type="file"
        accept="image/*"
        hidden
        aria-label="选择头像图片"
        onChange={(event) => {
          const [file] = event.target.files ?? [];
          // The same picture may be chosen again.
          event.target.value = "";
          if (file) void upload(file);
        }}
      />
      <div className={styles.who}>
        {children}
        <div className={styles.buttons}>
          <Button size="sm" icon={<Upload />} disabled={uploading} onClick={choose}>
            {words}
          </Button>
          {image && (
            <Button size="sm" variant="quiet" icon={<Trash2 />} onClick={remove}>
              移除头像
            </Button>
          )}
          {!isLoggedIn && (
            <Button size="sm" variant="primary" icon={<LogIn />} onClick={go.account}>
              登录砚羽网关
            </Button>
          )}
        </div>
      </div>
    </div>
  );
}

function Balance() {
  const { balance, openConsole } = useAccount();
  return (
    <div className={styles.balance}>
      <div>
        <p>账户余额</p>
        <b>¥ {balance ? balance.cnyBalance.toFixed(2) : "—"}</b>
        {balance && <span> · {balance.quota.toLocaleString()} quota</span>}
      </div>
      <Button icon={<ExternalLink />} onClick={openConsole}>
        控制台
      </Button>
      <Button icon={<CreditCard />} onClick={go.account}>
        账号与充值
      </Button>
    </div>
  );
}

function NicknameForm({ stored = "" }: { stored?: string }) {
  const save = useSavePatch();
  const toast = useToast();
  const [name, setName] = useState(stored);
  const [saving, setSaving] = useState(false);
  const trimmed = name.trim();
  const isChanged = trimmed !== stored;

  useEffect(() => setName(stored), [stored]);

  async function submit() {
    if (saving || !isChanged) return;
    if (!trimmed) {
      toast("昵称不能为空", "error");
      return;
    }
    setSaving(true);
    if (await save({ profileName: trimmed })) {
      setName(trimmed);
      toast("昵称已保存", "success");
    }
    setSaving(false);
  }

  return (
    <Form onSubmit={submit}>
      <Field label={`昵称（用于左下角${PAGE_LABEL.profile}展示）`}>
        <div className={styles.nickname}>
          <TextField
            aria-label="昵称"
            value={name}
            onChange={setName}
            placeholder="给自己起个名字（最多 24 字）"
            maxLength={NAME_LENGTH}
          />
          <Button
            type="submit"
            busy={saving}
            busyText="保存中…"
            missing={!isChanged && "昵称没有改动"}
          >
            保存昵称
          </Button>
        </div>
      </Field>
    </Form>
  );
}
