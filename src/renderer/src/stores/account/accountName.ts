import type { AccountState } from "../../../../shared/types/account.ts";

/** How the signed-in user is called; each screen says what stands where there is no name. */
export function accountName(account: AccountState | null, without = ""): string {
  return account?.user?.displayName || account?.user?.username || without;
}
