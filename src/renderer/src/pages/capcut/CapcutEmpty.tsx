import { Scissors } from "lucide-react";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { Button } from "../../widgets/Button.tsx";
import { EmptyCard } from "../../widgets/EmptyCard.tsx";

export function CapcutEmpty({
  onCreate,
  onScript,
}: {
  onCreate: () => void;
  onScript: () => void;
}) {
  return (
    <EmptyCard
      icon={<Scissors aria-hidden />}
      title="还没有作品可转成剪映草稿"
      desc={`${PAGE_LABEL.capcut}以「作品」为单位读取分镜与文案。先新建一部短剧 / 漫剧，上传剧本、生成分镜后，再回来一键出草稿。`}
      action={
        <>
          <Button variant="primary" onClick={onCreate}>
            去新建作品
          </Button>
          <Button onClick={onScript}>去{PAGE_LABEL.scriptWriter}</Button>
        </>
      }
    />
  );
}
