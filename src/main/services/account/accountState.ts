import { GATEWAY_CHANNEL_ID } from "../../../shared/channels.ts";
import { maskKey } from "../../../shared/maskKey.ts";
import type { AccountState, AccountUser } from "../../../shared/types/account.ts";
import { runState } from "../../base/runState.ts";
import { getSettingsSync } from "../settings/settings.ts";
import { loadGateway } from "./accountFile.ts";
import { resolveGateway, shownBase } from "./gatewayBase.ts";
import { GatewayError } from "./gatewayErrors.ts";
import { type AccountSession, loadSession } from "./session.ts";
import { checkLogin } from "./signedInUser.ts";

const state = runState(() => ({ initialRefreshed: false }));

/** The account as it stands, a login checked with the gateway. */
export async function getAccountState(): Promise<AccountState> {
  if (!loadSession()) {
    // The sign-in form shows whether there is a gateway.
    await resolveGateway().catch(() => {});
    return buildAccountState();
  }
  if (!state().initialRefreshed) {
    state().initialRefreshed = true;
    resolveGateway({ force: true }).catch(() => {});
  }
  await checkLogin();
  return buildAccountState();
}

/** Looks for the gateway anew and checks the login. */
export async function accountRefresh(): Promise<AccountState> {
  try {
    await resolveGateway({ force: true });
  } catch (error) {
    if (!(error instanceof GatewayError && error.kind === "network")) throw error;
  }
  if (loadSession()) await checkLogin();
  return buildAccountState();
}

/** Without asking the gateway. */
export function buildAccountState(): AccountState {
  const session = loadSession();
  const { providers } = getSettingsSync();
  const key = providers.find(({ id }) => id === GATEWAY_CHANNEL_ID)?.apiKey.trim() ?? "";
  return {
    loggedIn: session !== undefined,
    user: session ? userOf(session) : null,
    gateway: loadGateway(),
    baseUrl: shownBase(),
    apiKeyBound: key !== "",
    apiKeyMasked: key ? maskKey(key) : null,
    loginAt: session?.loginAt ?? null,
  };
}

function userOf(session: AccountSession): AccountUser {
  const { userId, username, displayName, role, status, group } = session;
  return { id: userId, username, displayName: displayName || username, role, status, group };
}
