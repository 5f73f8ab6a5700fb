import { ProjectPage } from "../../shell/ProjectPage.tsx";
import { StudioDirector3D } from "./StudioDirector3D.tsx";

export default function DirectorPage() {
  return (
    <ProjectPage
      page="director"
      desc="伪三维舞台取景、关键帧编排与镜头预演，把剧本变成可执行的镜头。"
    >
      {(projectId) => <StudioDirector3D projectId={projectId} />}
    </ProjectPage>
  );
}
