import {
  Check,
  CreditCard,
  ExternalLink,
  KeyRound,
  Link2,
  LogOut,
  RotateCw,
  Wallet,
} from "lucide-react";
import { useEffect, useState } from "react";
import type { AccountState } from "../../../../shared/types/account.ts";
import { scrollToStart } from "../../browser/scrollToStart.ts";
import { useAccount } from "../../stores/account/account.ts";
import { accountName } from "../../stores/account/accountName.ts";
import { useToast } from "../../stores/ui/ui.ts";
import { useTimeAgo } from "../../text/useTimeAgo.ts";
import { Avatar } from "../../widgets/Avatar.tsx";
import { Badge } from "../../widgets/Badge.tsx";
import { BadgeRow } from "../../widgets/BadgeRow.tsx";
import { Button } from "../../widgets/Button.tsx";
import { Card } from "../../widgets/Card.tsx";
import { ConfirmDialog } from "../../widgets/ConfirmDialog.tsx";
import { IconButton } from "../../widgets/IconButton.tsx";
import { SkeletonLine } from "../../widgets/Skeleton.tsx";
import { Tile } from "../../widgets/Tile.tsx";
import { TitledCard } from "../../widgets/TitledCard.tsx";
import { money, roleText } from "./accountTexts.ts";
import { BindKeySection } from "./BindKeySection.tsx";
import styles from "./LoggedInView.module.css";
import { TokenSection } from "./TokenSection.tsx";
import { TopupSection } from "./TopupSection.tsx";

const DEFAULT_QUOTA_PER_UNIT = 500_000;

export function LoggedInView({ state }: { state: AccountState }) {
  return (
    <>
      <div className={styles.summary}>
        <UserCard state={state} />
        <BalanceCard />
      </div>
      <QuickActions />
      <div className={styles.columns}>
        <div id="ac-topup" className={styles.anchor}>
          <TopupSection state={state} />
        </div>
        <div id="ac-tokens" className={styles.anchor}>
          <TokenSection />
        </div>
      </div>
      <div id="ac-bind" className={styles.anchor}>
        <BindKeySection state={state} />
      </div>
    </>
  );
}

function UserCard({ state }: { state: AccountState }) {
  const timeAgo = useTimeAgo();
  const { working, logout } = useAccount();
  const toast = useToast();
  const [leaving, setLeaving] = useState(false);
  const { user, loginAt, apiKeyBound } = state;

  async function signOut() {
    if (await logout()) toast("已退出砚羽账号");
  }

  return (
    <Card className={styles.user}>
      <Avatar name={accountName(state, "砚")} size={52} />
      <div className={styles.identity}>
        <h2>{accountName(state, "砚羽用户")}</h2>
        <p>
          @{user?.username || "—"} · {roleText(user?.role ?? 1)}
        </p>
        <BadgeRow>
          <Badge>{user?.group || "default"} 分组</Badge>
          {loginAt && <Badge>登录于 {timeAgo(loginAt)}</Badge>}
          {apiKeyBound ? (
            <Badge tone="success" soft icon={<Check />}>
              密钥已绑定
            </Badge>
          ) : (
            <Badge tone="warning" soft>
              未绑定密钥
            </Badge>
          )}
        </BadgeRow>
      </div>
      <Button
        size="sm"
        variant="quiet"
        icon={<LogOut />}
        busy={working.includes("logout")}
        onClick={() => setLeaving(true)}
      >
        退出登录
      </Button>
      <ConfirmDialog
        open={leaving}
        onClose={() => setLeaving(false)}
        title="退出登录"
        desc="将清除本机保存的砚羽账号登录态（已绑定的模型 API Key 不受影响）。是否继续？"
        dangerText="退出登录"
        onConfirm={signOut}
      />
    </Card>
  );
}

function BalanceCard() {
  const { balance, unread, refreshBalance, readBalance } = useAccount();
  // Whoever has paid in the browser comes back to the new sum.
  useEffect(() => {
    window.addEventListener("focus", readBalance);
    return () => window.removeEventListener("focus", readBalance);
  }, [readBalance]);

  return (
    <TitledCard
      icon={<Wallet />}
      title="账户余额"
      action={
        <IconButton size="sm" icon={<RotateCw />} label="刷新余额" onClick={refreshBalance} />
      }
    >
      {balance ? (
        <>
          <p className={styles.balance}>
            <b>¥{money(balance.cnyBalance)}</b>
            <span>≈ ${money(balance.usdBalance)} USD</span>
          </p>
          <p className={styles.usage}>
            <span>
              已用 ${money(balance.usedQuota / (balance.quotaPerUnit || DEFAULT_QUOTA_PER_UNIT))}
            </span>
            <span>请求 {Math.round(balance.requestCount)} 次</span>
            <span>1 USD ≈ ¥{balance.usdExchangeRate}</span>
          </p>
          {balance.email && <p className={styles.email}>{balance.email}</p>}
        </>
      ) : unread.balance ? (
        <p className={styles.unread}>没有读到余额，请稍后刷新</p>
      ) : (
        <>
          <SkeletonLine w="52%" h={34} />
          <SkeletonLine w="32%" h={12} />
        </>
      )}
    </TitledCard>
  );
}

function QuickActions() {
  const openConsole = useAccount((store) => store.openConsole);
  const toast = useToast();
  return (
    <nav className={styles.shortcuts} aria-label="快捷操作">
      <Tile icon={<CreditCard />} label="充值" onClick={() => scrollToSection("ac-topup")} />
      <Tile icon={<KeyRound />} label="令牌管理" onClick={() => scrollToSection("ac-tokens")} />
      <Tile
        icon={<ExternalLink />}
        label="打开控制台"
        onClick={async () => {
          if (await openConsole()) toast("已在浏览器打开砚羽网关控制台");
        }}
      />
      <Tile icon={<Link2 />} label="绑定密钥" onClick={() => scrollToSection("ac-bind")} />
    </nav>
  );
}

function scrollToSection(id: string): void {
  scrollToStart(document.getElementById(id));
}
