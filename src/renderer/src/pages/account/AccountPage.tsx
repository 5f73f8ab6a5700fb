/*
 * Draws the account page from the account store: the login state decides what stands below the
 * header. The page asks the store to load when it appears, and the store's state, loading flag and
 * error then choose between placeholder, account view and login panel. An error is shown above
 * whichever of these is there, and can be dismissed.
 */
import { X } from "lucide-react";
import { useEffect } from "react";
import { BrandMark } from "../../shell/BrandMark.tsx";
import { useAccount } from "../../stores/account/account.ts";
import { Badge } from "../../widgets/Badge.tsx";
import { Card } from "../../widgets/Card.tsx";
import { IconButton } from "../../widgets/IconButton.tsx";
import { Notice } from "../../widgets/Notice.tsx";
import { PageFrame } from "../../widgets/PageFrame.tsx";
import { PageHeader } from "../../widgets/PageHeader.tsx";
import { SkeletonLine } from "../../widgets/Skeleton.tsx";
import { ToneDot } from "../../widgets/ToneDot.tsx";
import styles from "./AccountPage.module.css";
import { AuthPanel } from "./AuthPanel.tsx";
import { GatewayPill } from "./GatewayPill.tsx";
import { LoggedInView } from "./LoggedInView.tsx";

export default function AccountPage() {
  const { state, loading, error, load, clearError } = useAccount();

  // The cleanup empties the store's error on leaving, so it doesn't greet the next visit. It would
  // run as well, followed by another load, if either function changed its identity.
  useEffect(() => {
    void load();
    // The profile shows its own failures.
    return clearError;
  }, [load, clearError]);

  // The placeholder is only for a load with nothing in hand: during a later one the old state
  // stays in view. When loading ends without a state, AuthPanel is drawn with null.
  return (
    <PageFrame
      className={styles.page}
      header={
        <PageHeader
          mark={<BrandMark size={34} />}
          title="砚羽账号"
          desc="账号 · 余额 · 充值 · 令牌 · 模型密钥"
          actions={
            <>
              <GatewayPill />
              {state?.loggedIn && (
                <Badge tone="success" soft icon={<ToneDot />}>
                  已登录
                </Badge>
              )}
            </>
          }
        />
      }
    >
      {error && (
        <Notice
          tone="danger"
          action={<IconButton size="sm" icon={<X />} label="关闭提示" onClick={clearError} />}
        >
          {error}
        </Notice>
      )}
      {loading && !state ? (
        <AccountSkeleton />
      ) : state?.loggedIn ? (
        <LoggedInView state={state} />
      ) : (
        <AuthPanel state={state} />
      )}
    </PageFrame>
  );
}

/**
 * Hidden from screen readers, since its grey lines say nothing.
 */
function AccountSkeleton() {
  return (
    <div className={styles.pair} aria-hidden>
      <Card className={styles.awaited}>
        <SkeletonLine w="28%" h={18} />
        <SkeletonLine w="62%" />
        <SkeletonLine w="44%" />
      </Card>
      <Card className={styles.awaited}>
        <SkeletonLine w="22%" h={18} />
        <SkeletonLine w="46%" h={34} />
        <SkeletonLine w="58%" />
      </Card>
    </div>
  );
}
