import { remedyFor } from "../../../shared/modelRemedies.ts";
import { navigate } from "../shell/router.ts";
import { Button } from "../widgets/Button.tsx";

/** Leads to where a failed model call is mended; nothing where no setting helps. */
export function RemedyButton({ message }: { message: string | undefined }) {
  const remedy = remedyFor(message);
  if (!remedy) return null;
  return (
    <Button size="sm" onClick={() => navigate(remedy.page)}>
      {remedy.button}
    </Button>
  );
}
