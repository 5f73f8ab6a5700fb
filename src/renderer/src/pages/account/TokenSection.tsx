import { ExternalLink, KeyRound, Plus, ShieldCheck, Sparkles, Trash2, X } from "lucide-react";
import { useState } from "react";
import { BRAND, GATEWAY_KEY_PREFIX } from "../../../../shared/brand.ts";
import type { AccountResult, GatewayToken } from "../../../../shared/types/account.ts";
import { useAccount } from "../../stores/account/account.ts";
import { useToast } from "../../stores/ui/ui.ts";
import { Badge } from "../../widgets/Badge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { ConfirmDialog } from "../../widgets/ConfirmDialog.tsx";
import { EmptyCard } from "../../widgets/EmptyCard.tsx";
import { Field } from "../../widgets/Field.tsx";
import { Form } from "../../widgets/Form.tsx";
import { IconButton } from "../../widgets/IconButton.tsx";
import { IconTile } from "../../widgets/IconTile.tsx";
import { ItemCard, ItemLine } from "../../widgets/ItemCard.tsx";
import { Modal } from "../../widgets/Modal.tsx";
import { Note } from "../../widgets/Note.tsx";
import { SkeletonLine } from "../../widgets/Skeleton.tsx";
import { TextField } from "../../widgets/TextField.tsx";
import { TitledCard } from "../../widgets/TitledCard.tsx";
import { Switch } from "../../widgets/Toggle.tsx";
import styles from "./TokenSection.module.css";
import { UnreadNotice } from "./UnreadNotice.tsx";

const DEFAULT_NAME = `${BRAND.nameZh} 桌面端`;
const ENABLED = 1;
const DISABLED = 2;

export function TokenSection() {
  const { tokens, unread, newToken, working, createToken, deleteToken, loadTokens } = useAccount();
  const toast = useToast();
  const [creating, setCreating] = useState(false);
  const [name, setName] = useState(DEFAULT_NAME);
  const [doomed, setDoomed] = useState<GatewayToken | null>(null);
  const isCreating = working.includes("token-create");
  const hasTokens = tokens !== null && tokens.length > 0;

  async function create() {
    if (isCreating) return;
    const { ok, message } = await createToken(name.trim() || DEFAULT_NAME);
    setCreating(false);
    if (ok) setName(DEFAULT_NAME);
    toast(ok ? "令牌已创建，请按引导复制完整密钥" : message, ok ? "success" : "error");
  }

  async function remove() {
    if (doomed) tell(await deleteToken(doomed.id));
  }

  function tell({ ok, message }: AccountResult) {
    toast(message, ok ? "success" : "error");
  }

  return (
    <TitledCard
      icon={<KeyRound />}
      title="令牌管理"
      aside={tokens && <Badge>{tokens.length}</Badge>}
      action={
        <Button size="sm" icon={<Plus />} busy={isCreating} onClick={() => setCreating(true)}>
          新建令牌
        </Button>
      }
    >
      <Note icon={<ShieldCheck aria-hidden />}>
        网关出于安全只返回脱敏密钥（如 <code>rJT8******ekP2</code>
        ）。新建后请到网页控制台复制完整 key，再回到本页「模型调用密钥」绑定。
      </Note>
      {newToken && <CopyGuide name={newToken.name} />}
      {unread.tokens && (
        <UnreadNotice what="令牌" isKnown={hasTokens} reason={unread.tokens} onRetry={loadTokens} />
      )}
      {!hasTokens && unread.tokens ? null : !tokens ? (
        <SkeletonLine w="60%" />
      ) : !hasTokens ? (
        <EmptyCard
          icon={<KeyRound aria-hidden />}
          title="还没有令牌"
          desc={`创建一个令牌即可作为本应用的模型调用密钥（默认名称「${DEFAULT_NAME}」）。`}
        />
      ) : (
        <ul className={styles.tokens}>
          {tokens.map((token) => (
            <li key={token.id}>
              <TokenCard token={token} onToggled={tell} onDelete={() => setDoomed(token)} />
            </li>
          ))}
        </ul>
      )}
      <Modal
        open={creating}
        onClose={() => setCreating(false)}
        title="新建令牌"
        width="narrow"
        footer={
          <>
            <Button onClick={() => setCreating(false)}>取消</Button>
            <Button variant="primary" icon={<Plus />} busy={isCreating} onClick={create}>
              创建
            </Button>
          </>
        }
      >
        <Form onSubmit={create}>
          <Field
            label="令牌名称"
            hint="默认创建为「无限额度、永不过期」的桌面端令牌；可在网页控制台进一步限制。"
          >
            <TextField value={name} onChange={setName} placeholder={DEFAULT_NAME} />
          </Field>
        </Form>
      </Modal>
      <ConfirmDialog
        open={doomed !== null}
        onClose={() => setDoomed(null)}
        title="删除令牌"
        desc={`确定删除令牌「${doomed?.name}」？删除后使用该 key 的调用会立即失效，且无法恢复。`}
        onConfirm={remove}
      />
    </TitledCard>
  );
}

/** The way of a new token's full key into this program: the gateway shows it on its own pages only. */
function CopyGuide({ name }: { name: string }) {
  const { openConsole, clearNewToken } = useAccount();
  return (
    <div className={styles.guide}>
      <div className={styles.guideHead}>
        <Sparkles aria-hidden />
        <b>令牌「{name}」已创建，按 3 步完成密钥绑定</b>
        <IconButton size="sm" icon={<X />} label="关闭引导" onClick={clearNewToken} />
      </div>
      <ol>
        <li>点击「打开控制台」（浏览器进入网关概览，左侧「令牌」页可复制完整密钥）</li>
        <li>
          在令牌列表找到本条令牌，复制完整 <code>{GATEWAY_KEY_PREFIX}</code> 开头密钥
        </li>
        <li>回到本页「模型调用密钥」粘贴并点击「校验并绑定」</li>
      </ol>
      <Button size="sm" icon={<ExternalLink />} onClick={openConsole}>
        打开控制台
      </Button>
    </div>
  );
}

function TokenCard({
  token,
  onToggled,
  onDelete,
}: {
  token: GatewayToken;
  onToggled: (result: AccountResult) => void;
  onDelete: () => void;
}) {
  const { working, toggleToken } = useAccount();
  const isOn = token.status === ENABLED;
  return (
    <ItemCard
      glyph={<IconTile icon={<KeyRound />} />}
      title={token.name}
      badges={
        <Badge tone={isOn ? "success" : "neutral"} soft>
          {isOn ? "启用" : "禁用"}
        </Badge>
      }
      off={!isOn}
      actions={
        <>
          <Switch
            aria-label={isOn ? "禁用令牌" : "启用令牌"}
            checked={isOn}
            disabled={working.includes(`token-${token.id}`)}
            onChange={async () => onToggled(await toggleToken(token.id, isOn ? DISABLED : ENABLED))}
          />
          <IconButton tone="danger" icon={<Trash2 />} label="删除令牌" onClick={onDelete} />
        </>
      }
    >
      <ItemLine mono>{token.keyMasked || "（网关未返回脱敏 key）"}</ItemLine>
      <ItemLine>{limitsOf(token)}</ItemLine>
    </ItemCard>
  );
}

function limitsOf({ unlimitedQuota, remainQuota, expiredTime, createdTime }: GatewayToken): string {
  return [
    unlimitedQuota ? "无限额度" : `剩余额度 ${Math.round(remainQuota)}`,
    expiredTime === -1 && "永不过期",
    createdTime !== 0 && `创建于 ${new Date(createdTime * 1000).toLocaleDateString("zh-CN")}`,
  ]
    .filter(Boolean)
    .join(" · ");
}
