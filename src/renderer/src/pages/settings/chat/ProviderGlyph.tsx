import { Plug } from "lucide-react";
import { IconTile } from "../../../widgets/IconTile.tsx";
import { type ChannelCatalogEntry, CUSTOM_ENTRY_ID, glyphLetter } from "./channelCatalog.ts";
import styles from "./ProviderGlyph.module.css";

export function ProviderGlyph({
  meta,
  custom = false,
}: {
  meta: Pick<ChannelCatalogEntry, "id" | "label">;
  custom?: boolean;
}) {
  return (
    <IconTile
      size={38}
      tone={custom ? "neutral" : "primary"}
      className={styles.glyph}
      icon={meta.id === CUSTOM_ENTRY_ID ? <Plug /> : glyphLetter(meta.label)}
    />
  );
}
