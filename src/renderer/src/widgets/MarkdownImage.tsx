import { Image } from "lucide-react";
import { type MouseEvent, useState } from "react";
import { chatPictureIn } from "../../../shared/pictureAddresses.ts";
import { askFor, forgetAsked, useAskedAddresses } from "./askedAddresses.ts";
import { Button } from "./Button.tsx";

interface MarkdownImageProps {
  /** Of the web or of a chat's own picture; or nothing. */
  address: string;
  text: string;
  title?: string;
}

/** Loading a picture tells its server who reads what and when: so the reader decides. */
export function MarkdownImage({ address, text, title }: MarkdownImageProps) {
  const isShown = useAskedAddresses(({ asked }) => asked.has(address));
  const [hasFailed, setHasFailed] = useState(false);
  if (!address) return text;
  // It lies on this computer.
  if (chatPictureIn(address)) return <img src={address} alt={text} title={title} />;

  function fail() {
    forgetAsked(address);
    setHasFailed(true);
  }

  function show(event: MouseEvent) {
    // The picture may stand in a link.
    event.preventDefault();
    askFor(address);
  }

  if (isShown) return <img src={address} alt={text} title={title} onError={fail} />;
  const name = [text, new URL(address).host].filter(Boolean).join(" · ");
  return (
    <Button size="sm" icon={<Image />} title={address} onClick={show}>
      {hasFailed ? "图片没有加载出来，重试" : "加载图片"}：{name}
    </Button>
  );
}
