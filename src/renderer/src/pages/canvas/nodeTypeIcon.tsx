import {
  BookOpen,
  Camera,
  Clapperboard,
  FolderOpen,
  Globe,
  Image,
  type LucideIcon,
  MapPin,
  Mic,
  Scroll,
  Type,
  User,
  Video,
} from "lucide-react";
import type { CanvasNodeType } from "../../../../shared/types/canvas.ts";

const ICONS: Record<CanvasNodeType, LucideIcon> = {
  chapter: BookOpen,
  scene: MapPin,
  shot: Camera,
  character: User,
  worldbook: Globe,
  text: Type,
  script: Scroll,
  storyboard: Clapperboard,
  image: Image,
  video: Video,
  audio: Mic,
  resource: FolderOpen,
};

export function nodeTypeIcon(type: CanvasNodeType, size = 14) {
  const Icon = ICONS[type];
  return <Icon size={size} aria-hidden />;
}
