import { useState } from "react";
import { Button } from "../../widgets/Button.tsx";
import { Notice } from "../../widgets/Notice.tsx";

/** The gateway didn't tell of something: what is shown of it is old, or missing. */
export function UnreadNotice({
  what,
  isKnown,
  reason,
  onRetry,
}: {
  what: string;
  isKnown: boolean;
  reason: string;
  onRetry: () => Promise<void>;
}) {
  const [isReading, setIsReading] = useState(false);

  async function retry() {
    setIsReading(true);
    await onRetry();
    setIsReading(false);
  }

  return (
    <Notice
      tone="warning"
      title={isKnown ? `这是上次读到的${what}` : `没有读到${what}`}
      action={
        <Button size="sm" busy={isReading} onClick={retry}>
          重新读取
        </Button>
      }
    >
      {reason}
    </Notice>
  );
}
