/*
 * Shows a visitor who isn't logged in a column about the product beside a card for logging in or
 * registering. The card keeps the tab, the fields and its messages to itself, while the account
 * store makes the calls and lists those still running. A submit checks the fields, waits for the
 * store, and then either shows the failure and hands it to usePlainQuestion or empties the
 * password. Registering doesn't log in, so it leads back to the login tab.
 */
import { Check, Globe, KeyRound, Plug, ShieldCheck, UserPlus, Wallet } from "lucide-react";
import { type ReactNode, useEffect, useRef, useState } from "react";
import { BRAND } from "../../../../shared/brand.ts";
import type { AccountState, LoginResult } from "../../../../shared/types/account.ts";
import { hasDesktopBridge } from "../../api/bridge.ts";
import { openChannelSettings } from "../../pickers/ConnectChannel.tsx";
import { BrandMark } from "../../shell/BrandMark.tsx";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { useAccount } from "../../stores/account/account.ts";
import { endsWithRun, useKeepsSecrets } from "../../stores/settings/useKeepsSecrets.ts";
import { useToast } from "../../stores/ui/ui.ts";
import { Button } from "../../widgets/Button.tsx";
import { Card } from "../../widgets/Card.tsx";
import { Field } from "../../widgets/Field.tsx";
import { Form } from "../../widgets/Form.tsx";
import { Note } from "../../widgets/Note.tsx";
import { Notice } from "../../widgets/Notice.tsx";
import { PasswordInput } from "../../widgets/PasswordInput.tsx";
import { Tabs } from "../../widgets/Tabs.tsx";
import { TextField } from "../../widgets/TextField.tsx";
import { Checkbox } from "../../widgets/Toggle.tsx";
import styles from "./AuthPanel.module.css";
import { usePlainQuestion } from "./usePlainQuestion.tsx";

type Tab = "login" | "register";

const TABS = [
  { id: "login", label: "登录" },
  { id: "register", label: "注册" },
] as const;

/**
 * Everything that differs in wording between the tabs, so the card is drawn once for both.
 */
const WORDS: Record<
  Tab,
  { hint: string; submit: string; busy: string; icon: ReactNode; note: string }
> = {
  login: {
    hint: "使用砚羽账号登录",
    submit: "登录砚羽网关",
    busy: "登录中…",
    icon: <KeyRound />,
    note: "密码不会保存在本机。",
  },
  register: {
    hint: "注册后需再登录",
    submit: "注册账号",
    busy: "注册中…",
    icon: <UserPlus />,
    note: "注册无需邮箱验证。",
  },
};

/**
 * The state is null when none has been loaded. The column then leaves out the address, and the
 * card counts as not connected and shows its warning.
 */
export function AuthPanel({ state }: { state: AccountState | null }) {
  return (
    <div className={styles.panel}>
      <BrandColumn baseUrl={state?.baseUrl} />
      <SignInCard connected={Boolean(state?.gateway)} />
    </div>
  );
}

/**
 * The slogan is split behind its last full-width comma, which stays with the first half: "甲，乙，丙"
 * gives "甲，乙，" and "丙". Without such a comma the second line is empty.
 */
function BrandColumn({ baseUrl }: { baseUrl?: string }) {
  // A line of its own after the last comma.
  const [firstHalf, secondHalf] = BRAND.slogan.split(/(?<=，)(?=[^，]*$)/);
  return (
    <section className={styles.brand}>
      <div className={styles.logo}>
        <span role="img" aria-label={BRAND.productName}>
          <BrandMark size={52} />
        </span>
        <p>
          <b>{BRAND.nameZh}</b>
          <span lang="en">{BRAND.nameEn}</span>
        </p>
      </div>
      <div className={styles.slogan}>
        <h2>
          {firstHalf}
          <br />
          {secondHalf}
        </h2>
        <p lang="en">{BRAND.sloganEn}</p>
      </div>
      <p className={styles.lead}>
        为短剧、漫剧与长篇小说创作者打造的 AI 创作工作台。余额、充值、令牌统一在这里管理。
      </p>
      <ul className={styles.points}>
        <li>
          <ShieldCheck aria-hidden />
          登录后在「{PAGE_LABEL.account}」页粘贴一次 API Key，即可调用模型
        </li>
        <li>
          <Globe aria-hidden />
          一号双登：网页端与桌面端同时在线，互不挤占
        </li>
        <li>
          <Wallet aria-hidden />
          余额、充值、令牌在桌面端统一管理
        </li>
      </ul>
      <p className={styles.foot}>
        {BRAND.nameEn} · v{BRAND.version}
        {baseUrl && <code>{baseUrl}</code>}
      </p>
    </section>
  );
}

/**
 * The missing desktop bridge is looked at first: in a browser preview the answer is the same
 * whatever keepsSecrets says.
 */
function storageWords(keepsSecrets: boolean): string {
  if (!hasDesktopBridge) return "浏览器预览不校验、不保存密码";
  return keepsSecrets ? "凭据使用系统安全存储加密保存在本机" : endsWithRun("登录");
}

function SignInCard({ connected }: { connected: boolean }) {
  const { working, login, register, clearError } = useAccount();
  const toast = useToast();
  const keepsSecrets = useKeepsSecrets();
  const { askAfter, dialog } = usePlainQuestion();
  const [tab, setTab] = useState<Tab>("login");
  const [username, setUsername] = useState("");
  const [password, setPassword] = useState("");
  const [remember, setRemember] = useState(true);
  const [failure, setFailure] = useState("");
  const [notice, setNotice] = useState("");
  const nameField = useRef<HTMLInputElement>(null);
  // Either call blocks the whole card, whichever tab is open.
  const busy = working.includes("login") || working.includes("register");

  // Runs once the card is there and not on a change of tab, so the caret isn't pulled away later.
  useEffect(() => nameField.current?.focus(), []);

  const words = WORDS[tab];

  // Messages belong to the tab they arose in. The store's error goes too, as the page shows it
  // above the card. The typed name and password stay.
  function chooseTab(id: Tab) {
    setTab(id);
    setFailure("");
    setNotice("");
    clearError();
  }

  async function submit() {
    // A second submit during a running call is dropped.
    if (busy) return;
    const name = username.trim();
    setNotice("");
    // The name is checked first, so with both fields empty only the name is asked for. With both
    // filled this empties the failure of the attempt before.
    setFailure(!name ? "请输入用户名" : !password ? "请输入密码" : "");
    if (!name || !password) return;
    // The name goes without its outer blanks, the password exactly as typed. Only a login passes
    // on the choice to be remembered.
    const result: LoginResult = await (tab === "login"
      ? login(name, password, remember)
      : register(name, password));
    if (!result.ok) {
      setFailure(result.message);
      // The page would say it a second time.
      clearError();
      // This submit belongs to the render it was started from: run again, it sends the same name,
      // password and tab, even if the fields have changed since.
      askAfter(result, submit);
      return;
    }
    // The name is kept, so after registering only the password has to be typed again.
    setPassword("");
    if (tab === "login") {
      // An empty display name falls back to the typed one as well, hence || and not ??.
      toast(`欢迎回来，${result.user?.displayName || name}`, "success");
      return;
    }
    setNotice(result.message);
    // Set directly, because chooseTab would empty the notice that was just set.
    setTab("login");
    toast(result.message, "success");
  }

  return (
    <Card className={styles.card}>
      <div className={styles.head}>
        <Tabs tabs={TABS} value={tab} onChange={chooseTab} label="登录或注册" />
        <span>{words.hint}</span>
      </div>
      {!connected && (
        <Notice tone="warning">网关当前未连接，登录可能失败。请检查网络，或点右上角刷新。</Notice>
      )}
      {notice && (
        <Notice tone="success" icon={<Check aria-hidden />}>
          {notice}
        </Notice>
      )}
      {failure && <Notice tone="danger">{failure}</Notice>}
      <Form onSubmit={submit}>
        <Field label="用户名">
          <TextField
            ref={nameField}
            value={username}
            onChange={setUsername}
            placeholder="砚羽账号用户名"
            autoComplete="username"
            spellCheck={false}
            disabled={busy}
          />
        </Field>
        <Field label="密码">
          <PasswordInput value={password} onChange={setPassword} placeholder="登录密码" />
        </Field>
        {tab === "login" && (
          <Checkbox checked={remember} onChange={setRemember} disabled={busy}>
            记住我（{storageWords(keepsSecrets)}）
          </Checkbox>
        )}
        <Button type="submit" variant="primary" icon={words.icon} busy={busy} busyText={words.busy}>
          {words.submit}
        </Button>
        <Button icon={<Plug />} onClick={openChannelSettings}>
          不登录，用自己的 API Key
        </Button>
      </Form>
      <Note icon={<Globe aria-hidden />}>
        同一账号可在网页端与桌面端同时在线，不会互相挤下线。{words.note}
      </Note>
      {dialog}
    </Card>
  );
}
