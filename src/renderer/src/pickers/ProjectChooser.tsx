import { useEffect, useState } from "react";
import type { ProjectBrief, ProjectKind } from "../../../shared/types/project.ts";
import { api } from "../api/bridge.ts";
import { go } from "../shell/router.ts";
import { useToast } from "../stores/ui/ui.ts";
import { ProjectChooserView } from "./ProjectChooserView.tsx";

export interface ProjectChooserProps {
  title: string;
  desc: string;
  /** Lists these kinds alone; all when left out or empty. */
  kinds?: readonly ProjectKind[];
  to: (projectId: string) => void;
}

export function ProjectChooser({ title, desc, kinds = [], to }: ProjectChooserProps) {
  const [all, setAll] = useState<ProjectBrief[]>([]);
  const [loading, setLoading] = useState(true);
  const toast = useToast();

  useEffect(() => {
    let isShown = true;
    api.projects
      .list()
      .then((briefs) => isShown && setAll(briefs))
      .catch(() => isShown && toast("作品列表加载失败", "error"))
      .finally(() => isShown && setLoading(false));
    return () => {
      isShown = false;
    };
  }, [toast]);

  return (
    <ProjectChooserView
      title={title}
      desc={desc}
      briefs={kinds.length > 0 ? all.filter((brief) => kinds.includes(brief.kind)) : all}
      loading={loading}
      onPick={to}
      onCreate={() => go.projects()}
    />
  );
}
