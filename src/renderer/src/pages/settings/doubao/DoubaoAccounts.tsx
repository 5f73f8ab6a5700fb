import { Plus, UserPlus } from "lucide-react";
import { useState } from "react";
import type { DoubaoAccount } from "../../../../../shared/types/doubao.ts";
import { api } from "../../../api/bridge.ts";
import { PAGE_LABEL } from "../../../shell/pageLabels.ts";
import { endsWithRun, useKeepsSecrets } from "../../../stores/settings/useKeepsSecrets.ts";
import { tellAdded } from "../../../stores/ui/tellAdded.ts";
import { useToast } from "../../../stores/ui/ui.ts";
import { Button } from "../../../widgets/Button.tsx";
import { ConfirmDialog } from "../../../widgets/ConfirmDialog.tsx";
import { EmptyCard } from "../../../widgets/EmptyCard.tsx";
import { Section } from "../../../widgets/Section.tsx";
import { AddDoubaoAccountModal } from "./AddDoubaoAccountModal.tsx";
import { DoubaoAccountCard } from "./DoubaoAccountCard.tsx";
import type { useDoubaoChannel } from "./useDoubaoChannel.ts";

export function DoubaoAccounts({
  channel,
  onOpenWeb,
}: {
  channel: ReturnType<typeof useDoubaoChannel>;
  onOpenWeb: () => void;
}) {
  const { config, accounts, take, attempt, loadStatus } = channel;
  const toast = useToast();
  const keepsSecrets = useKeepsSecrets();
  const [addOpen, setAddOpen] = useState(false);
  const [removeTarget, setRemoveTarget] = useState<DoubaoAccount | null>(null);
  const [testingId, setTestingId] = useState<string | null>(null);

  async function toggleAccount({ id, name, cookieMasked }: DoubaoAccount, enabled: boolean) {
    if (enabled && !cookieMasked) {
      toast(`「${name}」的 Cookie 已经不在了，请删除后重新添加`, "error");
      return;
    }
    await attempt("操作失败", async () => {
      take({ accounts: await api.doubao.updateAccount(id, { enabled }) });
      toast(`已${enabled ? "启用" : "停用"}「${name}」`, "success");
      await loadStatus();
    });
  }

  async function testAccount({ id }: DoubaoAccount) {
    setTestingId(id);
    await attempt("测试失败", async () => {
      const { ok, message } = await api.doubao.testAccount(id);
      toast(message, ok ? "success" : "error");
      take({ accounts: await api.doubao.accounts() });
    });
    setTestingId(null);
  }

  async function doRemove({ id }: DoubaoAccount) {
    await attempt("删除失败", async () => {
      take({ accounts: await api.doubao.removeAccount(id) });
      await loadStatus();
      toast("账号已删除", "success");
    });
  }

  function onAdded(list: DoubaoAccount[]) {
    take({ accounts: list });
    setAddOpen(false);
    // Only the figures would be old.
    loadStatus().catch(() => {});
    tellAdded("豆包账号已添加");
  }

  return (
    <Section
      title="豆包账号"
      desc={`${keepsSecrets ? "Cookie 仅本机加密保存" : endsWithRun("Cookie ")} · 生成时按启用账号轮询 · 今日配额按天重置`}
      action={
        <Button icon={<Plus />} onClick={() => setAddOpen(true)}>
          新增账号
        </Button>
      }
    >
      {accounts.length === 0 && (
        <EmptyCard
          icon={<UserPlus aria-hidden />}
          title="还没有豆包账号"
          desc={
            config?.mode === "web-handoff"
              ? `网页接管模式可以不填账号：先把提示词复制到豆包网页生成，生成的链接在「${PAGE_LABEL.tasks}」里回填即可。要自动出片，请新增账号并切换为本地桥接。`
              : "本地桥接需要至少一个启用账号：登录豆包网页 → 开发者工具 → Network → 复制 Cookie（含 sessionid 等字段）→ 粘贴到这里。"
          }
          action={
            <>
              <Button onClick={() => setAddOpen(true)}>新增豆包账号</Button>
              <Button onClick={onOpenWeb}>先去豆包网页登录</Button>
            </>
          }
        />
      )}
      {accounts.map((account) => (
        <DoubaoAccountCard
          key={account.id}
          account={account}
          testing={testingId === account.id}
          onToggle={(enabled) => toggleAccount(account, enabled)}
          onTest={() => void testAccount(account)}
          onDelete={() => setRemoveTarget(account)}
        />
      ))}
      {addOpen && (
        <AddDoubaoAccountModal open onClose={() => setAddOpen(false)} onAdded={onAdded} />
      )}
      <ConfirmDialog
        open={removeTarget !== null}
        onClose={() => setRemoveTarget(null)}
        title="删除豆包账号"
        desc={
          <>
            确定删除豆包账号「<b>{removeTarget?.name}</b>」？
            {keepsSecrets ? "本机加密保存的" : "它的"} Cookie
            会一并移除，正在进行的任务不会中断，但该账号不再参与轮询。
          </>
        }
        onConfirm={() => removeTarget && doRemove(removeTarget)}
      />
    </Section>
  );
}
