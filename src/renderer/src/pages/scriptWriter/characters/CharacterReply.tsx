import { Copy, Save } from "lucide-react";
import { useState } from "react";
import { messageOf } from "../../../../../shared/messageOf.ts";
import type { Project } from "../../../../../shared/types/project.ts";
import { copyAndTell } from "../../../stores/ui/copyAndTell.ts";
import { useToast } from "../../../stores/ui/ui.ts";
import { CutOffNote } from "../../../studio/CutOffNote.tsx";
import type { StoredReply } from "../../../studio/promptRun.ts";
import { WholeReply } from "../../../studio/WholeReply.tsx";
import { Badge } from "../../../widgets/Badge.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { Markdown } from "../../../widgets/Markdown.tsx";
import { TitledCard } from "../../../widgets/TitledCard.tsx";
import { CharacterDraftGrid } from "./CharacterDraftGrid.tsx";
import { type CharacterDraft, characterDraftsToMarkdown } from "./characterDrafts.ts";

interface CharacterReplyProps {
  project: Project | null;
  reply: StoredReply;
  /** Those that the reply holds. */
  drafts: readonly CharacterDraft[];
  /** The work is offered them, though they were made without one. */
  isFree: boolean;
  /** A failure reaches the caller. */
  onSave: () => Promise<void>;
}

/** The characters that a reply gave, and what can be done with them. */
export function CharacterReply({ project, reply, drafts, isFree, onSave }: CharacterReplyProps) {
  const [isSaving, setSaving] = useState(false);
  const toast = useToast();
  const hasDrafts = drafts.length > 0;

  async function save() {
    setSaving(true);
    try {
      await onSave();
      toast(`已保存 ${drafts.length} 个角色（同名角色会合并更新）`, "success");
    } catch (error) {
      toast(messageOf(error, "保存失败"), "error");
    }
    setSaving(false);
  }

  return (
    <TitledCard
      title={hasDrafts ? "角色小传" : "模型输出"}
      aside={
        hasDrafts ? (
          <Badge>{drafts.length} 人</Badge>
        ) : (
          <Badge soft tone="warning">
            未识别到角色卡格式
          </Badge>
        )
      }
      desc={isFree && "在自由剧本模式下生成，还没有存进任何作品"}
      action={
        <>
          <Button
            size="sm"
            icon={<Copy />}
            onClick={() =>
              copyAndTell(
                hasDrafts ? characterDraftsToMarkdown(drafts) : reply.text,
                "人物小传已复制",
                "复制失败",
              )
            }
          >
            复制
          </Button>
          {hasDrafts && (
            <Button
              size="sm"
              variant="primary"
              icon={<Save />}
              busy={isSaving}
              busyText="保存中…"
              missing={!project && "请先在上方选择作品"}
              onClick={save}
            >
              保存到角色库
            </Button>
          )}
        </>
      }
    >
      {reply.cutOff && <CutOffNote />}
      {hasDrafts ? (
        <>
          <CharacterDraftGrid drafts={drafts} />
          <WholeReply text={reply.text} />
        </>
      ) : (
        <Markdown text={reply.text} keepLines />
      )}
    </TitledCard>
  );
}
