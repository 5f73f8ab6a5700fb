import { clipLine } from "../../../../shared/text.ts";
import { WayBackLine } from "../../widgets/WayBackLine.tsx";
import type { Wizard } from "./wizard.ts";

/** Above the form: what was typed there before the profile changed. */
export function ReplacedFields<Form>({ wizard }: { wizard: Wizard<Form> }) {
  const texts = Object.values(wizard.use().replaced).map((value) => [value].flat().join("；"));
  if (texts.length === 0) return null;
  return (
    <WayBackLine
      onTakeBack={wizard.takeBack}
      onDismiss={() => wizard.use.setState({ replaced: {} })}
    >
      产品档案改过，这里换下的{texts.map((text) => `「${clipLine(text, 16)}」`).join("")}还留着。
    </WayBackLine>
  );
}
