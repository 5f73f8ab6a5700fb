import { ProjectPage } from "../../shell/ProjectPage.tsx";
import { StudioDocs } from "./StudioDocs.tsx";

export default function DocsPage() {
  return (
    <ProjectPage
      page="docs"
      desc="工作区文件树、多标签与左右分屏：故事、角色设定、大纲与分镜稿一处管理。"
    >
      {(projectId) => <StudioDocs projectId={projectId} />}
    </ProjectPage>
  );
}
