import { useMemo, useState } from "react";
import type { CapcutChoice, CapcutStatus } from "../../../../shared/types/capcut.ts";
import type { Project } from "../../../../shared/types/project.ts";
import { api } from "../../api/bridge.ts";
import { useToast } from "../../stores/ui/ui.ts";
import { SideColumn } from "../../widgets/SideColumn.tsx";
import { CapcutDraftList } from "./CapcutDraftList.tsx";
import { CapcutIntro } from "./CapcutIntro.tsx";
import { CapcutPreviewPanel } from "./CapcutPreviewPanel.tsx";
import { capcutDraftPreview, draftName } from "./draftPreview.ts";
import { useCapcutDrafts } from "./useCapcutDrafts.ts";

/** The page's body once a work is read; another work begins with no choice and its own title. */
export function CapcutWorkspace({
  project,
  status,
  onSettings,
}: {
  project: Project;
  status: CapcutStatus | null;
  onSettings: () => void;
}) {
  const [choice, setChoice] = useState<CapcutChoice>({});
  const [typedName, setTypedName] = useState<string | null>(null);
  const preview = useMemo(() => capcutDraftPreview(project, choice), [project, choice]);
  const ownName = draftName(project, choice, preview.candidates);
  const name = typedName ?? ownName;
  const store = useCapcutDrafts();
  const toast = useToast();

  const openDraft = (id: string) => {
    api.capcut.open(id).catch(() => toast("打开失败：可到技能文档手动查看草稿", "error"));
  };
  return (
    <SideColumn
      side={<CapcutIntro status={status} drafts={store.drafts ?? []} onSettings={onSettings} />}
    >
      <CapcutPreviewPanel
        project={project}
        preview={preview}
        choice={choice}
        onChoose={setChoice}
        name={name}
        ownName={ownName}
        onName={setTypedName}
        creating={store.creating}
        failure={store.failure}
        onCreate={() => void store.createDraft(project, name.trim() || ownName, choice)}
      />
      <CapcutDraftList
        drafts={store.drafts}
        toldId={store.failure?.draftId}
        pendingDeleteId={store.pendingDeleteId}
        removingId={store.removingId}
        onRefresh={() => void store.loadDrafts()}
        onOpen={openDraft}
        onAskDelete={store.askDelete}
        onCancelDelete={() => store.askDelete("")}
        onDelete={(id) => void store.removeDraft(id)}
      />
    </SideColumn>
  );
}
