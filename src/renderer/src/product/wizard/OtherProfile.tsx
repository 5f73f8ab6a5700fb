import { Button } from "../../widgets/Button.tsx";
import { Notice } from "../../widgets/Notice.tsx";
import { loadProductProfile } from "../profile.ts";

/** Above each step while the form tells of another product than the profile. */
export function OtherProfile({ onTake }: { onTake: () => void }) {
  const { name } = loadProductProfile();
  return (
    <Notice
      action={
        <Button size="sm" onClick={onTake}>
          改用档案
        </Button>
      }
    >
      产品档案里的「{name}」没有带入这里。
    </Notice>
  );
}
