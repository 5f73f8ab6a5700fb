import { useEffect } from "react";
import type { AccountState } from "../../../../shared/types/account.ts";
import { useAccount } from "./account.ts";

/** The account, asked for unless it is known already; null until then. */
export function useKnownAccount(): AccountState | null {
  useEffect(() => {
    const { state, load } = useAccount.getState();
    if (!state) void load();
  }, []);
  return useAccount((store) => store.state);
}
