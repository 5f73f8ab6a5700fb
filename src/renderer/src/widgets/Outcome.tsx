import { Check, Sparkles, X } from "lucide-react";
import { type ReactNode, useEffect, useRef } from "react";
import { Notice } from "./Notice.tsx";

const LOOKS = {
  success: { tone: "success", icon: <Check aria-hidden /> },
  warning: { tone: "warning", icon: <Sparkles aria-hidden /> },
  error: { tone: "danger", icon: <X aria-hidden /> },
} as const;

/** What came of an action that took a while; comes into view by itself. */
export function Outcome({ kind, children }: { kind: keyof typeof LOOKS; children: ReactNode }) {
  const box = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // Its answer, a promise in newer engines, is none for React.
    box.current?.scrollIntoView({ block: "nearest" });
  }, []);
  return (
    <div ref={box} role="status">
      <Notice {...LOOKS[kind]}>{children}</Notice>
    </div>
  );
}
