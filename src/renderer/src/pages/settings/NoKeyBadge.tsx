import { lacksKey } from "../../../../shared/channels.ts";
import type { ProviderConfig } from "../../../../shared/types/settings.ts";
import { Badge } from "../../widgets/Badge.tsx";

export function NoKeyBadge({ provider }: { provider: ProviderConfig }) {
  if (!lacksKey(provider)) return null;
  return (
    <Badge soft tone="warning">
      未填密钥
    </Badge>
  );
}
