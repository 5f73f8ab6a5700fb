import { useEffect } from "react";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { replaceRoute } from "../../shell/router.ts";
import { useKnownAccount } from "../../stores/account/useKnownAccount.ts";
import { useSettings } from "../../stores/settings/settings.ts";
import { PageLoading } from "../../widgets/EmptyState.tsx";
import { PageFrame } from "../../widgets/PageFrame.tsx";
import { PageHeader } from "../../widgets/PageHeader.tsx";
import { SideColumn } from "../../widgets/SideColumn.tsx";
import { AboutCard } from "./AboutCard.tsx";
import { AccountCard } from "./AccountCard.tsx";
import { PreferencesCard } from "./PreferencesCard.tsx";
import { UsageCard } from "./UsageCard.tsx";

export default function ProfilePage() {
  const { settings, loading } = useSettings();
  const isSignedOut = useKnownAccount()?.loggedIn === false;

  useEffect(() => {
    // In this page's place, so that the way back doesn't lead here again.
    if (isSignedOut) replaceRoute("account");
  }, [isSignedOut]);

  if (loading || !settings) {
    return (
      <PageFrame>
        <PageLoading label={`载入${PAGE_LABEL.profile}…`} />
      </PageFrame>
    );
  }
  return (
    <PageFrame
      header={
        <PageHeader
          eyebrow={PAGE_LABEL.profile}
          title="账号与个人信息"
          desc="头像、昵称与砚羽账号已合并；未登录时左下角显示「未登录」，登录后显示账号用户名。"
        />
      }
    >
      <SideColumn
        side={
          <>
            <PreferencesCard settings={settings} />
            <AboutCard />
          </>
        }
      >
        <AccountCard settings={settings} />
        <UsageCard />
      </SideColumn>
    </PageFrame>
  );
}
