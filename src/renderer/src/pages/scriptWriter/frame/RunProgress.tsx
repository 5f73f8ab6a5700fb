import { messageOf } from "../../../../../shared/messageOf.ts";
import { usePipelines } from "../../../stores/pipelines/pipelines.ts";
import { useToast } from "../../../stores/ui/ui.ts";
import { StudioProgress } from "../../../studio/StudioProgress.tsx";
import { useWriterRun, type WriterRunKind } from "../writerRuns.ts";

/** The open work's run of a kind; nothing while there is none. */
export function RunProgress({ kind }: { kind: WriterRunKind }) {
  const { run } = useWriterRun(kind);
  const cancel = usePipelines((state) => state.cancel);
  const toast = useToast();
  if (!run) return null;
  return (
    <StudioProgress
      state={{ ...run, kind }}
      onCancel={() => {
        cancel(run.requestId).catch((error) => toast(messageOf(error, "取消失败"), "error"));
      }}
    />
  );
}
