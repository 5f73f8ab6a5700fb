import { useEffect, useState } from "react";
import type { ProjectBrief, ProjectKind } from "../../../shared/types/project.ts";
import { api } from "../api/bridge.ts";
import { go } from "../shell/router.ts";
import { useToast } from "../stores/ui/ui.ts";
import { ProjectChooserView, type ProjectListState } from "./ProjectChooserView.tsx";

export interface ProjectChooserProps {
  title: string;
  desc: string;
  /** Lists these kinds alone; all when left out or empty. */
  kinds?: readonly ProjectKind[];
  to: (projectId: string) => void;
}

export function ProjectChooser({ title, desc, kinds = [], to }: ProjectChooserProps) {
  const [all, setAll] = useState<ProjectBrief[]>([]);
  const [state, setState] = useState<ProjectListState>("loading");
  const isLoading = state === "loading";
  const toast = useToast();

  useEffect(() => {
    if (!isLoading) return;
    let isShown = true;
    api.projects.list().then(
      (briefs) => {
        if (!isShown) return;
        setAll(briefs);
        setState("shown");
      },
      () => {
        if (!isShown) return;
        toast("作品列表加载失败", "error");
        setState("failed");
      },
    );
    return () => {
      isShown = false;
    };
  }, [isLoading, toast]);

  return (
    <ProjectChooserView
      title={title}
      desc={desc}
      briefs={kinds.length > 0 ? all.filter((brief) => kinds.includes(brief.kind)) : all}
      state={state}
      onRetry={() => setState("loading")}
      onPick={to}
      onCreate={() => go.projects()}
    />
  );
}
