import type { ProviderConfig } from "../../../../../shared/types/settings.ts";
import { changeChannels } from "../../../stores/settings/changeChannels.ts";
import { removeChannel } from "../../../stores/settings/channelChanges.ts";
import { saveFailure } from "../../../stores/settings/useSavePatch.ts";
import { useToast } from "../../../stores/ui/ui.ts";
import { ConfirmDialog } from "../../../widgets/ConfirmDialog.tsx";
import { channelNotes } from "../providerNotes.ts";

export function DeleteChannelDialog({
  channel,
  onClose,
  onDeleted,
}: {
  /** Shown while there is one. */
  channel: ProviderConfig | null;
  onClose: () => void;
  onDeleted?: () => void;
}) {
  const toast = useToast();

  async function remove(id: string) {
    const changed = await changeChannels(removeChannel(id));
    if (!changed) {
      toast(saveFailure(), "error");
      throw new Error("the channel wasn't deleted");
    }
    channelNotes.remove(id);
    toast(`渠道已删除${changed.nowUsed}`, "success");
    onDeleted?.();
  }

  return (
    <ConfirmDialog
      open={channel !== null}
      onClose={onClose}
      title="删除渠道"
      desc={`确定删除渠道「${channel?.label}」？将同时移除本机保存的 API Key 与该渠道的模型列表，且无法恢复。`}
      onConfirm={() => channel && remove(channel.id)}
    />
  );
}
