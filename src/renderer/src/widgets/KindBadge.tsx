import { BookOpen, Clapperboard, Glasses, type LucideIcon } from "lucide-react";
import { PROJECT_KIND_META } from "../../../shared/kinds.ts";
import type { ProjectKind } from "../../../shared/types/project.ts";
import { Badge } from "./Badge.tsx";
import { IconTile } from "./IconTile.tsx";
import { projectKindTone } from "./kindTone.ts";

const KIND_ICON: Record<ProjectKind, LucideIcon> = {
  novel: BookOpen,
  short_drama: Clapperboard,
  comic_drama: Glasses,
};

export function KindIcon({ kind, size }: { kind: ProjectKind; size?: number }) {
  const Icon = KIND_ICON[kind] ?? BookOpen;
  return <Icon size={size} aria-hidden />;
}

export function KindTile({ kind, size }: { kind: ProjectKind; size?: number }) {
  return <IconTile icon={<KindIcon kind={kind} />} tone={projectKindTone(kind)} size={size} />;
}

/** A project's genre in its own tone. */
export function KindBadge({ kind, plain = false }: { kind: ProjectKind; plain?: boolean }) {
  return (
    <Badge tone={projectKindTone(kind)} icon={!plain && <KindIcon kind={kind} />}>
      {PROJECT_KIND_META[kind]?.label ?? kind}
    </Badge>
  );
}
