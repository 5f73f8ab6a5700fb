import { useProjects } from "../stores/projects/projects.ts";
import { useSessions } from "../stores/sessions/sessions.ts";
import { PAGE_LABEL } from "./pageLabels.ts";
import { type PageId, useRoute } from "./router.ts";

const PROJECT_PAGES: readonly PageId[] = ["canvas", "docs", "director"];

/** Whether the page's first parameter names the project that it shows in full. */
export function showsProject(page: PageId): boolean {
  return PROJECT_PAGES.includes(page);
}

export interface PageTitle {
  page: string;
  /** The session or project shown, as far as the stores already know it. */
  detail?: string;
}

export function usePageTitle(): PageTitle {
  const { page, params } = useRoute();
  const [id] = params;
  const sessionTitle = useSessions(({ sessions, activeId }) =>
    page === "chat"
      ? sessions.find((session) => session.id === (id ?? activeId))?.title
      : undefined,
  );
  const project = useProjects(({ details, briefs }) =>
    id && showsProject(page) ? (details[id] ?? briefs.find((brief) => brief.id === id)) : undefined,
  );
  return { page: PAGE_LABEL[page], detail: sessionTitle ?? project?.title };
}
