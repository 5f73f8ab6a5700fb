import { AudioLines } from "lucide-react";
import { type PointerEvent, useState } from "react";
import { CANVAS_TYPE_TEXT } from "../../../../shared/canvas/nodeTypes.ts";
import type { CanvasNodeData } from "../../../../shared/types/canvas.ts";
import { shortenUrl } from "../../canvas/freeNodes.ts";
import type { CanvasMediaType } from "../../canvas/mediaNodes.ts";
import { sourceOf } from "../../canvas/pictures.ts";
import { askFor, useAskedAddresses } from "../../widgets/askedAddresses.ts";
import { Button } from "../../widgets/Button.tsx";
import styles from "./MediaPreview.module.css";
import { nodeTypeIcon } from "./nodeTypeIcon.tsx";

const WITHOUT_ADDRESS: Record<CanvasMediaType, string> = {
  image: "粘贴图片 URL 或生成后预览",
  video: "粘贴视频 URL 或生成后预览",
  audio: "粘贴音频 URL 或生成后预览",
};

/** A player on a card is used, not dragged. */
const keepPress = (event: PointerEvent) => event.stopPropagation();

function addressIn({ url = "" }: CanvasNodeData): string {
  return url.trim();
}

/** Loading it tells a server whatever a model has put into the address: then the creator decides. */
export function useMayLoad(data: CanvasNodeData): boolean {
  const isAskedFor = useAskedAddresses(({ asked }) => asked.has(addressIn(data)));
  return isAskedFor || !data.urlFromModel;
}

/** Fills its container. */
export function MediaPreview({
  type,
  data,
  title,
}: {
  type: CanvasMediaType;
  data: CanvasNodeData;
  /** In the picture's place where it can't be seen. */
  title: string;
}) {
  const [failedAddress, setFailedAddress] = useState("");
  const address = addressIn(data);
  const mayLoad = useMayLoad(data);
  if (!address || address === failedAddress) {
    return (
      <div className={styles.blank} data-type={type}>
        {nodeTypeIcon(type, 20)}
        <span>{address ? "预览加载失败" : WITHOUT_ADDRESS[type]}</span>
      </div>
    );
  }
  if (!mayLoad) return <AskFirst type={type} address={address} />;

  const source = { src: sourceOf(address), onError: () => setFailedAddress(address) };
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

function AskFirst({ type, address }: { type: CanvasMediaType; address: string }) {
  return (
    <div className={styles.ask}>
      <Button
        size="sm"
        icon={nodeTypeIcon(type)}
        title={`助手给出的地址：${address}`}
        onClick={() => askFor(address)}
      >
        加载{CANVAS_TYPE_TEXT[type]}：{hostOf(address)}
      </Button>
    </div>
  );
}

function hostOf(address: string): string {
  return (URL.canParse(address) && new URL(address).host) || shortenUrl(address);
}
