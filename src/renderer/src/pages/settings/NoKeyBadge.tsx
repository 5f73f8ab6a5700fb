import type { ProviderConfig } from "../../../../shared/types/settings.ts";
import { Badge } from "../../widgets/Badge.tsx";

export function NoKeyBadge({ provider }: { provider: ProviderConfig }) {
  if (provider.apiKey) return null;
  return (
    <Badge soft tone="warning">
      未填密钥
    </Badge>
  );
}
