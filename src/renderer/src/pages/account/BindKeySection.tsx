/*
 * Binds, replaces or removes the API key that model calls use. The account store does the work and
 * holds the names of the bound models; this card holds only the typed key and whether a bound one
 * is being replaced. After a successful change followChannel reloads the settings and models,
 * since the core has altered the channels behind them. A failed binding is shown as a toast and
 * handed to usePlainQuestion along with the function to run again.
 */
import { Check, ExternalLink, Globe, Link2, ShieldCheck, Trash2 } from "lucide-react";
import { useState } from "react";
import { GATEWAY_KEY_PREFIX } from "../../../../shared/brand.ts";
import { defaultChannel, GATEWAY_CHANNEL_ID } from "../../../../shared/channels.ts";
import type { AccountState } from "../../../../shared/types/account.ts";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { useAccount } from "../../stores/account/account.ts";
import { useModels } from "../../stores/models/models.ts";
import { changedSince } from "../../stores/settings/changeChannels.ts";
import { useSettings } from "../../stores/settings/settings.ts";
import { endsWithRun, useKeepsSecrets } from "../../stores/settings/useKeepsSecrets.ts";
import { useToast } from "../../stores/ui/ui.ts";
import { Badge } from "../../widgets/Badge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { CodeLine } from "../../widgets/CodeLine.tsx";
import { Form } from "../../widgets/Form.tsx";
import { Note } from "../../widgets/Note.tsx";
import { PasswordInput } from "../../widgets/PasswordInput.tsx";
import { ResultLine } from "../../widgets/ResultLine.tsx";
import { TitledCard } from "../../widgets/TitledCard.tsx";
import { unfilled } from "../../widgets/unfilled.ts";
import styles from "./BindKeySection.module.css";
import { usePlainQuestion } from "./usePlainQuestion.tsx";

/**
 * With 8 models the line says 8, names the first 6 and ends in an ellipsis; with exactly 6 there
 * is none.
 */
const SHOWN_MODELS = 6;

export function BindKeySection({ state }: { state: AccountState }) {
  const { boundModels, working, bindKey, clearKey, openConsole } = useAccount();
  // Until the settings are loaded this is false, so the badge for the default channel doesn't show
  // too early.
  const isDefault = useSettings(
    ({ settings }) => settings !== null && defaultChannel(settings)?.id === GATEWAY_CHANNEL_ID,
  );
  const toast = useToast();
  const keepsSecrets = useKeepsSecrets();
  const { askAfter, dialog } = usePlainQuestion();
  const [key, setKey] = useState("");
  // Matters only while a key is bound: it swaps the masked key for the form. Without a bound key
  // the form is there anyway.
  const [replacing, setReplacing] = useState(false);
  const isBound = state.apiKeyBound;

  async function bind() {
    // Blanks caught when pasting are cut off before the key is checked.
    const result = await bindKey(key.trim());
    toast(result.message, result.ok ? "success" : "error");
    if (!result.ok) {
      // The typed key stays in the field after a failure, and bind run again from here sends that
      // same key.
      askAfter(result, bind);
      return;
    }
    setKey("");
    // Without this the form would stay open after a replacement, as isBound was true before and
    // still is.
    setReplacing(false);
    await followChannel();
  }

  async function clear() {
    // Taken before the call, because followChannel puts the new settings in the store's place for
    // them.
    const before = useSettings.getState().settings;
    const { ok, message } = await clearKey();
    // Has to finish before the toast: changedSince is given only the earlier settings, and its
    // words about what is used now need the new ones loaded. After a failure nothing is reloaded
    // and the message stands alone.
    if (ok) await followChannel();
    toast(ok ? message + changedSince(before).nowUsed : message, ok ? "success" : "error");
  }

  // A bound key shows as its masked form with buttons to replace or clear it. The form appears
  // when none is bound or a replacement was asked for, and offers a way back only in the second
  // case.
  return (
    <TitledCard
      icon={<Link2 />}
      title="模型调用密钥"
      aside={
        isBound ? (
          <Badge tone="success" soft icon={<Check />}>
            已绑定
          </Badge>
        ) : (
          <Badge tone="warning" soft>
            未绑定
          </Badge>
        )
      }
      action={
        <Button size="sm" icon={<ExternalLink />} onClick={openConsole}>
          打开控制台
        </Button>
      }
      desc={
        <>
          账号体系与模型调用共用同一个砚羽账号。绑定密钥后会自动设为默认渠道（模型列表同步网关），无需再到「
          {PAGE_LABEL.settings}」里手动填写。完整密钥只在网关控制台可见，本应用会校验{" "}
          <code>/v1/models</code>
          {keepsSecrets ? " 后加密保存在本机" : `。${endsWithRun("密钥")}`}。
        </>
      }
    >
      {isBound && !replacing ? (
        <div className={styles.line}>
          <CodeLine text={state.apiKeyMasked ?? ""} />
          {isDefault && (
            <Badge tone="gold" soft>
              已设为默认渠道
            </Badge>
          )}
          <Button onClick={() => setReplacing(true)}>更换密钥</Button>
          <Button
            variant="quiet-danger"
            icon={<Trash2 />}
            busy={working.includes("clear-key")}
            onClick={clear}
          >
            清除绑定
          </Button>
        </div>
      ) : (
        <Form className={styles.line} onSubmit={bind}>
          <div className={styles.key}>
            <PasswordInput
              label="API Key"
              placeholder={`粘贴 ${GATEWAY_KEY_PREFIX} 开头的完整 API Key`}
              value={key}
              onChange={setKey}
            />
          </div>
          <Button
            type="submit"
            icon={<ShieldCheck />}
            busy={working.includes("bind")}
            busyText="校验中…"
            missing={unfilled({ "API Key": key })}
          >
            校验并绑定
          </Button>
          {isBound && <Button onClick={() => setReplacing(false)}>取消</Button>}
        </Form>
      )}
      {boundModels.length > 0 && (
        <ResultLine ok>
          已同步 {boundModels.length} 个模型：{boundModels.slice(0, SHOWN_MODELS).join("、")}
          {boundModels.length > SHOWN_MODELS && " …"}
        </ResultLine>
      )}
      <Note icon={<Globe aria-hidden />}>
        一号双登：网页端与桌面端使用同一账号同时在线，模型调用走令牌 key，互不影响。
      </Note>
      {dialog}
    </TitledCard>
  );
}

/** The core has changed the channels: the settings and the models shown elsewhere are old now. */
async function followChannel(): Promise<void> {
  // Not waited for, since neither caller reads the models afterwards. The settings below are
  // awaited for the sake of clear, which reports on them.
  void useModels.getState().load(true);
  await useSettings.getState().load();
}
