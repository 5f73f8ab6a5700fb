import { Check, Sparkles, X } from "lucide-react";
import type { ReactNode } from "react";
import { Notice } from "./Notice.tsx";
import { useIntoView } from "./useIntoView.ts";

const LOOKS = {
  success: { tone: "success", icon: <Check aria-hidden /> },
  warning: { tone: "warning", icon: <Sparkles aria-hidden /> },
  error: { tone: "danger", icon: <X aria-hidden /> },
} as const;

/** What came of an action that took a while; comes into view by itself. */
export function Outcome({ kind, children }: { kind: keyof typeof LOOKS; children: ReactNode }) {
  const box = useIntoView<HTMLDivElement>();
  return (
    <div ref={box} role="status" style={{ scrollMargin: 16 }}>
      <Notice {...LOOKS[kind]}>{children}</Notice>
    </div>
  );
}
