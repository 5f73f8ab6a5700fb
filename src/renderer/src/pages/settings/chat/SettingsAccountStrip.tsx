import { Check, Wallet, Zap } from "lucide-react";
import type { ReactNode } from "react";
import { PAGE_LABEL } from "../../../shell/pageLabels.ts";
import { go } from "../../../shell/router.ts";
import { useAccount } from "../../../stores/account/account.ts";
import { accountName } from "../../../stores/account/accountName.ts";
import { useKnownAccount } from "../../../stores/account/useKnownAccount.ts";
import { Avatar } from "../../../widgets/Avatar.tsx";
import { Badge } from "../../../widgets/Badge.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { Card } from "../../../widgets/Card.tsx";
import styles from "./SettingsAccountStrip.module.css";

/** Who is logged in to the gateway, and the ways to the account's pages. */
export function SettingsAccountStrip() {
  const state = useKnownAccount();
  const { loading, balance } = useAccount();

  if (loading && !state) {
    return (
      <Strip avatar={<Avatar size={40} />} title="砚羽账号">
        正在读取登录态…
      </Strip>
    );
  }
  if (!state?.loggedIn) {
    return (
      <Strip
        avatar={<Avatar size={40} />}
        title="登录砚羽账号，解锁默认渠道"
        badges={
          <Badge soft tone="gold" icon={<Zap />}>
            推荐
          </Badge>
        }
        actions={
          <>
            <Button variant="primary" onClick={go.account}>
              去登录
            </Button>
            <Button variant="quiet" onClick={go.profile}>
              {PAGE_LABEL.profile}
            </Button>
          </>
        }
      >
        {`登录后在「${PAGE_LABEL.account}」页粘贴一次模型密钥，就能开始创作；余额与充值也在那里。`}
      </Strip>
    );
  }

  const { user, apiKeyBound, gateway } = state;
  const name = accountName(state, "砚羽用户");
  const version = gateway?.version ? ` ${gateway.version}` : "";
  return (
    <Strip
      avatar={<Avatar size={40} name={name} />}
      title={name}
      badges={
        <>
          <Badge soft tone="success" icon={<Check />}>
            已登录
          </Badge>
          <Badge soft tone={apiKeyBound ? "primary" : "warning"}>
            {apiKeyBound ? "密钥已绑定" : "未绑定密钥"}
          </Badge>
        </>
      }
      actions={
        <>
          <div className={styles.balance}>
            <p>
              <Wallet aria-hidden />
              余额
            </p>
            <b>{balance ? `¥${balance.cnyBalance.toFixed(2)}` : "—"}</b>
          </div>
          <Button onClick={go.account}>账号与充值</Button>
        </>
      }
    >
      {`@${user?.username ?? ""} · 网关 ${gateway?.systemName ?? "砚羽网关"}${version}`}
    </Strip>
  );
}

function Strip({
  avatar,
  title,
  badges,
  actions,
  children,
}: {
  avatar: ReactNode;
  title: string;
  badges?: ReactNode;
  actions?: ReactNode;
  children: string;
}) {
  return (
    <Card className={styles.strip}>
      {avatar}
      <div className={styles.who}>
        <div className={styles.name}>
          <b>{title}</b>
          {badges}
        </div>
        <p>{children}</p>
      </div>
      {actions && <div className={styles.actions}>{actions}</div>}
    </Card>
  );
}
