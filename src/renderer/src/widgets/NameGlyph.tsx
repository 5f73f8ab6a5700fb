import { useState } from "react";
import { IconTile } from "./IconTile.tsx";
import styles from "./NameGlyph.module.css";
import type { Tone } from "./tone.ts";

/** Stands for something by its picture, or by the first letter of its name. */
export function NameGlyph({
  name,
  src,
  tone = "primary",
  size = 40,
}: {
  name: string;
  src?: string;
  tone?: Tone;
  size?: number;
}) {
  /** The address that brought no picture. */
  const [failed, setFailed] = useState<string>();
  const letter = [...name][0]?.toUpperCase();
  return (
    <IconTile
      className={styles.glyph}
      tone={tone}
      size={size}
      icon={
        src && src !== failed ? (
          <img src={src} alt="" loading="lazy" onError={() => setFailed(src)} />
        ) : (
          letter
        )
      }
    />
  );
}
