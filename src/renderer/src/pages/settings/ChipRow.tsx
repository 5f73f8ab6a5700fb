import { Chip } from "../../widgets/Chip.tsx";
import styles from "./ChipRow.module.css";

/** Values that one press puts into the field above; the one it holds is marked. */
export function ChipRow({
  chips,
  value,
  onPick,
}: {
  chips: readonly { label: string; value: string }[];
  value: string;
  onPick: (value: string) => void;
}) {
  return (
    <div className={styles.chips}>
      {chips.map((chip) => (
        <Chip
          key={chip.value}
          size="sm"
          title={chip.value}
          pressed={chip.value === value}
          onClick={() => onPick(chip.value)}
        >
          {chip.label}
        </Chip>
      ))}
    </div>
  );
}
