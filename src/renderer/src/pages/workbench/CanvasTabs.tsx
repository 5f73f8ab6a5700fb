import type { Project } from "../../../../shared/types/project.ts";
import { useLoaded } from "../../widgets/useLoaded.ts";
import type { CanvasEntryCardProps } from "./CanvasEntryCard.tsx";

// Few visits show these two: the editor doesn't wait for them.
const loadEntryCard = async () => (await import("./CanvasEntryCard.tsx")).CanvasEntryCard;
const loadAssetCenter = async () => (await import("../../assets/AssetCenter.tsx")).AssetCenter;

export function CanvasTab(props: CanvasEntryCardProps) {
  const CanvasEntryCard = useLoaded(loadEntryCard);
  return CanvasEntryCard && <CanvasEntryCard {...props} />;
}

export function AssetsTab({ project }: { project: Project }) {
  const AssetCenter = useLoaded(loadAssetCenter);
  return AssetCenter && <AssetCenter project={project} />;
}
