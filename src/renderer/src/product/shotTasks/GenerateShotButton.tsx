import { Clapperboard } from "lucide-react";
import { useStore } from "zustand";
import { Button } from "../../widgets/Button.tsx";
import type { ShotTasks } from "./shotTasks.ts";

/** Has a shot's video made. */
export function GenerateShotButton({
  shotTasks,
  index,
  prompt,
  ratio,
  label = "生成视频",
}: {
  shotTasks: ShotTasks;
  /** The shot's number. */
  index: number;
  prompt: string;
  ratio: string;
  label?: string;
}) {
  const isBusy = useStore(shotTasks.state, ({ busyShot }) => busyShot === index);
  return (
    <Button
      size="sm"
      icon={<Clapperboard />}
      busy={isBusy}
      busyText="提交中…"
      onClick={() => void shotTasks.generate({ index, prompt }, ratio)}
    >
      {label}
    </Button>
  );
}
