import { clipLine } from "../../../shared/text.ts";
import { lengthText } from "../text/format.ts";
import { WayBackLine, type WayBackLineProps } from "../widgets/WayBackLine.tsx";

export type FieldWayBackProps = Pick<WayBackLineProps, "onTakeBack" | "onDismiss"> & {
  /** What another text took the place of; nothing for none. */
  replaced?: string;
  /** Where that stood, if not in the field. */
  from?: string;
};

/** Stands next to a field, and offers the text that was replaced there. */
export function FieldWayBack({ replaced, from = "换下的", ...line }: FieldWayBackProps) {
  if (!replaced) return null;
  return (
    <WayBackLine {...line}>
      {from}「{clipLine(replaced, 16)}」还留着（{lengthText(replaced)}）。
    </WayBackLine>
  );
}
