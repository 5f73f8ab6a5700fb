import { useEffect } from "react";
import { useStore } from "zustand";
import { TextArea } from "../../widgets/TextField.tsx";
import { useIntoView } from "../../widgets/useIntoView.ts";
import type { ShotTasks } from "./shotTasks.ts";

/** Below a shot whose prompt the clipboard refused: the prompt, to be selected by hand. */
export function UncopiedPrompt({ shotTasks, shot }: { shotTasks: ShotTasks; shot: number }) {
  const prompt = useStore(shotTasks.state, ({ uncopied }) =>
    uncopied?.index === shot ? uncopied.prompt : null,
  );
  useEffect(() => {
    if (!prompt) return;
    // The next storyboard's shot of this number has another prompt.
    return () =>
      shotTasks.state.setState(({ uncopied }) => ({
        uncopied: uncopied?.prompt === prompt ? null : uncopied,
      }));
  }, [shotTasks, prompt]);
  return prompt && <PromptToSelect key={prompt} prompt={prompt} />;
}

function PromptToSelect({ prompt }: { prompt: string }) {
  const box = useIntoView<HTMLDivElement>();
  return (
    <div ref={box}>
      <TextArea
        savedBy="nobody"
        readOnly
        rows={10}
        aria-label="提示词，请手动复制"
        value={prompt}
        onChange={() => {}}
        onFocus={(event) => event.currentTarget.select()}
      />
    </div>
  );
}
