/*
 * The account row of the rail, which leads to the profile when logged in and to the account page
 * otherwise. It tells three cases apart: no account known yet, known but logged out, and logged
 * in. Name, picture, tooltip and target follow from that.
 */
import { User } from "lucide-react";
import { accountName } from "../stores/account/accountName.ts";
import { useKnownAccount } from "../stores/account/useKnownAccount.ts";
import { useSettings } from "../stores/settings/settings.ts";
import { Avatar } from "../widgets/Avatar.tsx";
import { Row } from "../widgets/Row.tsx";
import styles from "./ProfileButton.module.css";
import { PAGE_LABEL } from "./pageLabels.ts";
import { navigate } from "./router.ts";

export function ProfileButton({ current }: { current: boolean }) {
  const account = useKnownAccount();
  const settings = useSettings((store) => store.settings);

  const loggedIn = account?.loggedIn ?? false;
  // The system's key store may take its time.
  const [state, invitation] = account ? ["未登录", "点击登录 / 注册"] : ["账号", "点击查看"];
  // An empty `profileName` counts as none, so `||` goes on to the account's own name. Settings
  // that aren't read yet do the same.
  const name = loggedIn ? settings?.profileName || accountName(account, "创作者") : state;
  return (
    <Row
      icon={<Avatar name={loggedIn ? name : ""} image={settings?.avatarDataUrl} size={30} />}
      title={<b className={loggedIn ? styles.name : styles.loggedOut}>{name}</b>}
      detail={loggedIn ? PAGE_LABEL.profile : invitation}
      trailing={<User className={styles.mark} />}
      tooltip={loggedIn ? PAGE_LABEL.profile : `${state} · ${invitation}砚羽账号`}
      current={current && "page"}
      onPress={() => navigate(loggedIn ? "profile" : "account")}
    />
  );
}
