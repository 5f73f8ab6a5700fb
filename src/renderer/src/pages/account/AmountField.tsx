/*
 * A number field that keeps the typed spelling for as long as it equals the amount, and otherwise
 * shows the amount itself.
 */
import { useState } from "react";
import { TextField } from "../../widgets/TextField.tsx";

export function AmountField({
  amount,
  min,
  onChange,
}: {
  amount: number;
  min: number;
  onChange: (amount: number) => void;
}) {
  /** "10.0" is 10 and still on its way to 10.05. */
  const [typed, setTyped] = useState("");
  return (
    <TextField
      type="number"
      aria-label="自定义充值金额"
      min={min}
      value={typed && Number(typed) === amount ? typed : String(amount)}
      onFocus={(event) => event.target.select()}
      onChange={(text) => {
        // "007" becomes "7", while "0.5" keeps its zero.
        setTyped(text.replace(/^0+(?=\d)/, ""));
        // Empty or unreadable input counts as 0.
        onChange(Number(text) || 0);
      }}
    />
  );
}
