import type { ReactNode } from "react";
import { dropKeptPremise, takePremiseBack } from "../stores/projects/premise.ts";
import { useToast } from "../stores/ui/ui.ts";
import { useOneChange } from "../stores/ui/useOneChange.ts";
import { WayBackLine } from "../widgets/WayBackLine.tsx";

/** Offers the premise that a plan took the place of. */
export function ReplacedPremise({
  projectId,
  className,
  children,
}: {
  projectId: string;
  className?: string;
  children: ReactNode;
}) {
  const change = useOneChange();
  const toast = useToast();

  async function takeBack() {
    await takePremiseBack(projectId);
    toast("已换回原来的设定", "success");
  }

  return (
    <WayBackLine
      className={className}
      onTakeBack={() => change(takeBack)}
      onDismiss={() => change(() => dropKeptPremise(projectId))}
    >
      {children}
    </WayBackLine>
  );
}
