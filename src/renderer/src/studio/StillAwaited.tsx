import { useEffect, useState } from "react";
import type { TrackedPipeline } from "../stores/pipelines/pipelines.ts";
import { isWaiting } from "../stores/pipelines/runTexts.ts";

const SILENT_MS = 30_000;

interface StillAwaitedProps {
  /** Changes with every sign of life. */
  heard?: string;
  className?: string;
}

/** Says that the model is still waited for, once nothing has been heard of it for a while. */
export function StillAwaited({ heard = "", className }: StillAwaitedProps) {
  return <Silence key={heard} className={className} />;
}

function Silence({ className }: { className?: string }) {
  const [isLong, setLong] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setLong(true), SILENT_MS);
    return () => clearTimeout(timer);
  }, []);
  return isLong && <p className={className}>仍在等待模型回复，可能还要几分钟。</p>;
}

/** The same for a run whose turn has come. */
export function RunStillAwaited({ run, className }: { run: TrackedPipeline; className?: string }) {
  if (run.done || isWaiting(run)) return null;
  return (
    <StillAwaited heard={`${run.stage} ${run.progress} ${run.detail}`} className={className} />
  );
}
