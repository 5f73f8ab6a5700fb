import { BookX } from "lucide-react";
import type { ReactNode } from "react";
import type { Project } from "../../../shared/types/project.ts";
import { ProjectChooser } from "../pickers/ProjectChooser.tsx";
import { useReadProject } from "../stores/projects/useReadProject.ts";
import { Button } from "../widgets/Button.tsx";
import { EmptyState, FailedState, PageLoading } from "../widgets/EmptyState.tsx";
import { PageFrame } from "../widgets/PageFrame.tsx";
import styles from "./ProjectPage.module.css";
import { PAGE_LABEL } from "./pageLabels.ts";
import { go, useRoute } from "./router.ts";

/** A page of the work that the address names; without one the creator chooses it first. */
export function ProjectPage({
  page,
  desc,
  children,
}: {
  page: "docs" | "director";
  /** What the page is for, shown with the choice. */
  desc: string;
  children: (projectId: string) => ReactNode;
}) {
  const projectId = useRoute(({ params }) => params[0]);
  if (projectId) return <PageFrame fill>{children(projectId)}</PageFrame>;
  return <ProjectChooser title={PAGE_LABEL[page]} desc={desc} to={go[page]} />;
}

interface OpenProjectProps {
  projectId: string;
  /** Stands there while the work is read. */
  loadingLabel: string;
  /** Drawn anew for another work. The work is the stored one, at the moment of opening. */
  children: (project: Project) => ReactNode;
}

/** Reads a work that may be gone or out of reach, and says so. */
export function OpenProject(props: OpenProjectProps) {
  return <ReadProject key={props.projectId} {...props} />;
}

function ReadProject({ projectId, loadingLabel, children }: OpenProjectProps) {
  const { isReading, project, failure, readAgain } = useReadProject(projectId);
  if (project) return children(project);
  return (
    <div className={styles.state}>
      {isReading ? (
        <PageLoading label={loadingLabel} />
      ) : failure !== null ? (
        <FailedState title={failure} onRetry={readAgain} />
      ) : (
        <EmptyState
          icon={<BookX size={24} />}
          title="作品不存在或已删除"
          action={
            <Button variant="primary" onClick={() => go.projects()}>
              前往作品页
            </Button>
          }
        />
      )}
    </div>
  );
}
