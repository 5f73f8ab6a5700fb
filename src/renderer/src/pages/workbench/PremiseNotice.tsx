import { ScrollText } from "lucide-react";
import type { Project } from "../../../../shared/types/project.ts";
import { go } from "../../shell/router.ts";
import { isPremiseScript, useAwaitedPremise } from "../../stores/projects/premiseScript.ts";
import { Button } from "../../widgets/Button.tsx";
import { Notice } from "../../widgets/Notice.tsx";
import styles from "./ChapterNotice.module.css";

/** The way on for a script that was pasted as a new work's premise. */
export function PremiseNotice({ project }: { project: Project }) {
  if (!isPremiseScript(project)) return null;
  const { id: projectId } = project;
  return (
    <Notice
      className={styles.notice}
      icon={<ScrollText aria-hidden />}
      action={
        <Button
          size="sm"
          variant="primary"
          onClick={() => {
            useAwaitedPremise.setState({ projectId });
            go.scriptWriter(projectId, "parse");
          }}
        >
          放进剧本
        </Button>
      }
    >
      作品设定里是一份剧本，各集还是空的。
    </Notice>
  );
}
