/*
 * Lists the local skills from the skills store and passes each row's actions back to it. While the
 * list is loading a placeholder stands in for it, and an empty list gets a hint on where skills
 * come from. Switching and previewing act at once, but uninstalling first goes through a dialog,
 * because it deletes the skill's folder for good. The store's actions take the key made by
 * skillKey, while the rows are keyed by path.
 */
import { FolderOpen } from "lucide-react";
import { useState } from "react";
import { skillKey } from "../../../../../shared/skillKey.ts";
import type { SkillManifest } from "../../../../../shared/types/skills.ts";
import { PAGE_LABEL } from "../../../shell/pageLabels.ts";
import { useSkills } from "../../../stores/skills/skills.ts";
import { useToast } from "../../../stores/ui/ui.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { Card } from "../../../widgets/Card.tsx";
import { ConfirmDialog } from "../../../widgets/ConfirmDialog.tsx";
import { PageLoading } from "../../../widgets/EmptyState.tsx";
import { Section } from "../../../widgets/Section.tsx";
import { useShownLoading } from "../../../widgets/useShownLoading.ts";
import styles from "./LocalLibrary.module.css";
import { LocalSkillRow } from "./LocalSkillRow.tsx";

/** The skills on this machine. */
export function LocalLibrary() {
  const { local, localLoading, toggleEnabled, uninstall, openLocalPreview } = useSkills();
  const toast = useToast();
  // The skill awaiting confirmation. Any value but null opens the dialog and supplies the name and
  // path in its text, and closing it sets this back to null.
  const [removing, setRemoving] = useState<SkillManifest | null>(null);
  // Also passes whether the list is empty. Placeholder, hint and rows all follow the value that
  // comes back, not localLoading itself.
  const isLoading = useShownLoading(localLoading, local.length === 0);

  async function remove(skill: SkillManifest) {
    // The store gives back null on success and otherwise the reason as text. The test is against
    // null, so even an empty reason would count as a failure.
    const failure = await uninstall(skillKey(skill));
    if (failure === null) toast("技能已卸载", "success");
    else toast(failure, "error");
  }

  return (
    <Section
      className={styles.library}
      title="本机技能库"
      aside={<Badge soft>{local.length}</Badge>}
      desc="扫描技能目录 · 支持启停与 SKILL.md 预览"
    >
      {isLoading && <PageLoading label="扫描本地技能目录…" />}
      {!isLoading && local.length === 0 && (
        <Card className={styles.empty}>
          <FolderOpen aria-hidden />
          <p>本地还没有技能：在「{PAGE_LABEL.settings} → 技能目录」指定目录，或在市场中安装。</p>
        </Card>
      )}
      {!isLoading &&
        local.map((skill) => (
          <LocalSkillRow
            key={skill.path}
            skill={skill}
            onToggle={(enabled) => void toggleEnabled(skillKey(skill), enabled)}
            onPreview={() => void openLocalPreview(skillKey(skill))}
            onUninstall={() => setRemoving(skill)}
          />
        ))}
      <ConfirmDialog
        open={removing !== null}
        onClose={() => setRemoving(null)}
        title="卸载技能"
        dangerText="卸载"
        desc={
          removing && (
            <>
              确定从技能目录卸载 <b>{removing.name}</b>（{removing.path}
              ）？这个文件夹和里面的文件会一并永久删除，无法恢复。相关会话上下文将不再注入该技能。
            </>
          )
        }
        onConfirm={() => removing && remove(removing)}
      />
    </Section>
  );
}
