import type { ComponentProps } from "react";
import { StudioError } from "../../../studio/StudioError.tsx";
import { showAll } from "./showAll.ts";

/** Why a panel's run failed; it comes into view, below however long a text. */
export function PromptFailure(props: ComponentProps<typeof StudioError>) {
  return (
    <div ref={showAll}>
      <StudioError {...props} />
    </div>
  );
}
