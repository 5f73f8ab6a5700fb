import {
  BookOpen,
  Clapperboard,
  FileCode,
  ListTree,
  type LucideIcon,
  StickyNote,
  Users,
} from "lucide-react";
import type { DocKind } from "../../../../shared/types/workspace.ts";

export const KIND_ICON: Record<DocKind, LucideIcon> = {
  story: BookOpen,
  character: Users,
  outline: ListTree,
  storyboard: Clapperboard,
  script: FileCode,
  note: StickyNote,
};
