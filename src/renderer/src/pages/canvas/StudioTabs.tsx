import { useLoaded } from "../../widgets/useLoaded.ts";

// The canvas doesn't wait for its neighbours.
const loadDocs = async () => (await import("../docs/StudioDocs.tsx")).StudioDocs;

export function DocsTab({ projectId }: { projectId: string }) {
  const StudioDocs = useLoaded(loadDocs);
  return StudioDocs && <StudioDocs projectId={projectId} />;
}

const loadDirector = async () =>
  (await import("../director/StudioDirector3D.tsx")).StudioDirector3D;

export function DirectorTab({ projectId }: { projectId: string }) {
  const StudioDirector3D = useLoaded(loadDirector);
  return StudioDirector3D && <StudioDirector3D projectId={projectId} />;
}
