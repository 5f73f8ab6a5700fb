import { AudioLines } from "lucide-react";
import { type PointerEvent, useState } from "react";
import type { CanvasMediaType } from "../../canvas/mediaNodes.ts";
import styles from "./MediaPreview.module.css";
import { nodeTypeIcon } from "./nodeTypeIcon.tsx";

const WITHOUT_ADDRESS: Record<CanvasMediaType, string> = {
  image: "粘贴图片 URL 或生成后预览",
  video: "粘贴视频 URL 或生成后预览",
  audio: "粘贴音频 URL 或生成后预览",
};

/** A player on a card is used, not dragged. */
const keepPress = (event: PointerEvent) => event.stopPropagation();

/** Fills its container. */
export function MediaPreview({
  type,
  url = "",
  title,
}: {
  type: CanvasMediaType;
  url?: string;
  /** In the picture's place where it can't be seen. */
  title: string;
}) {
  const [failedAddress, setFailedAddress] = useState("");
  const address = url.trim();
  if (!address || address === failedAddress) {
    return (
      <div className={styles.blank} data-type={type}>
        {nodeTypeIcon(type, 20)}
        <span>{address ? "预览加载失败" : WITHOUT_ADDRESS[type]}</span>
      </div>
    );
  }

  const source = { src: address, onError: () => setFailedAddress(address) };
  if (type === "image") {
    return (
      <img {...source} className={styles.filling} alt={title} draggable={false} decoding="async" />
    );
  }
  if (type === "video") {
    return (
      <video
        {...source}
        className={styles.filling}
        controls
        preload="metadata"
        onPointerDown={keepPress}
      />
    );
  }
  return (
    <div className={styles.audio}>
      <AudioLines size={16} aria-hidden />
      <audio {...source} controls preload="none" onPointerDown={keepPress} />
    </div>
  );
}
