import { useState } from "react";
import type { AccountResult } from "../../../../shared/types/account.ts";
import { useAccount } from "../../stores/account/account.ts";
import { ConfirmDialog } from "../../widgets/ConfirmDialog.tsx";

/** Asks before the first secret goes to the gateway in the clear, and then does the thing again. */
export function usePlainQuestion() {
  const agreeToPlain = useAccount((store) => store.agreeToPlain);
  const [asked, setAsked] = useState<{ address: string; again: () => unknown } | null>(null);

  function askAfter({ plainAddress }: AccountResult, again: () => unknown) {
    if (plainAddress) setAsked({ address: plainAddress, again });
  }

  const dialog = asked && (
    <ConfirmDialog
      open
      onClose={() => setAsked(null)}
      title="用不加密的连接继续？"
      desc={`砚羽网关没有接受安全连接（https）。继续的话，密码、登录信息和 API Key 会不加密地发往 ${asked.address}，同一网络里的人可能看到并盗用。在咖啡馆、酒店等公共网络里请不要继续，换个网络再试。`}
      dangerText="仍然继续"
      onConfirm={async () => {
        await agreeToPlain(asked.address);
        await asked.again();
      }}
    />
  );
  return { askAfter, dialog };
}
