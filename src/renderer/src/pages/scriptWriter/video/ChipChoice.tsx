import { Chip } from "../../../widgets/Chip.tsx";
import { ChoiceRow } from "../../../widgets/ChoiceRow.tsx";

/** A few values to press; one from elsewhere marks none of them. */
export function ChipChoice<V extends string | number>({
  label,
  values,
  value,
  unit = "",
  onChange,
}: {
  label: string;
  values: readonly V[];
  value: V;
  unit?: string;
  onChange: (value: V) => void;
}) {
  return (
    <ChoiceRow label={label}>
      {values.map((each) => (
        <Chip key={each} pressed={each === value} onClick={() => onChange(each)}>
          {each}
          {unit}
        </Chip>
      ))}
    </ChoiceRow>
  );
}
