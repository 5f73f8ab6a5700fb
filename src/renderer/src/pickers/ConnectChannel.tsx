import { Plug } from "lucide-react";
import { defaultChannel } from "../../../shared/channels.ts";
import { hasDesktopBridge } from "../api/bridge.ts";
import { navigate } from "../shell/router.ts";
import { useSettings } from "../stores/settings/settings.ts";
import { Button } from "../widgets/Button.tsx";
import { Notice } from "../widgets/Notice.tsx";

export function openChannelSettings(): void {
  navigate("settings/chat");
}

/** Stands over what needs a model, for as long as no channel can answer. The demo answers without one. */
export function ConnectChannel({ className }: { className?: string }) {
  const isNeeded = useSettings(({ settings }) => settings !== null && !defaultChannel(settings));
  if (!isNeeded || !hasDesktopBridge) return null;
  return (
    <Notice
      className={className}
      tone="gold"
      icon={<Plug />}
      action={
        <Button size="sm" onClick={openChannelSettings}>
          去接入
        </Button>
      }
    >
      还没有可用的模型渠道
    </Notice>
  );
}
