import { Check } from "lucide-react";
import { Badge } from "./Badge.tsx";

/** Made by the people of this program. */
export function OfficialBadge() {
  return (
    <Badge soft tone="primary">
      官方
    </Badge>
  );
}

export function InstalledBadge() {
  return (
    <Badge soft tone="success" icon={<Check />}>
      已安装
    </Badge>
  );
}
