import { Trash2 } from "lucide-react";
import { useState } from "react";
import type { WorldbookEntry } from "../../../shared/types/project.ts";
import { useToast } from "../stores/ui/ui.ts";
import { ConfirmDialog } from "../widgets/ConfirmDialog.tsx";
import { IconButton } from "../widgets/IconButton.tsx";
import { editAssets } from "./editAssets.ts";

/** Every run is told the worldbook: a wrong entry has to be able to go. */
export function RemoveEntryButton({
  projectId,
  entry,
}: {
  projectId: string;
  entry: WorldbookEntry;
}) {
  const [isAsking, setAsking] = useState(false);
  const toast = useToast();

  async function remove() {
    const isGone = await editAssets(projectId, ({ worldbook }) => ({
      worldbook: worldbook.filter(({ id }) => id !== entry.id),
    }));
    toast(isGone ? "词条已删除" : "删除失败，请重试", isGone ? "success" : "error");
  }

  return (
    <>
      <IconButton
        size="sm"
        tone="danger"
        icon={<Trash2 />}
        label="删除词条"
        onClick={() => setAsking(true)}
      />
      <ConfirmDialog
        open={isAsking}
        onClose={() => setAsking(false)}
        title="删除词条"
        desc={
          <>
            确定删除词条「<b>{entry.key}</b>」吗？以后生成时不再参照它。
          </>
        }
        onConfirm={remove}
      />
    </>
  );
}
