import { PackagePlus } from "lucide-react";
import { useState } from "react";
import { Button } from "../../widgets/Button.tsx";
import { ConfirmDialog } from "../../widgets/ConfirmDialog.tsx";
import { clearProfile, useProfileForm } from "./profileForm.ts";

/** For the next product's film: it takes nothing over from the one before. */
export function NextProduct() {
  const name = useProfileForm(({ profile }) => profile.name.trim());
  const [isAsking, setIsAsking] = useState(false);
  return (
    <>
      {name && (
        <Button variant="quiet" icon={<PackagePlus />} onClick={() => setIsAsking(true)}>
          换一个产品
        </Button>
      )}
      <ConfirmDialog
        open={isAsking}
        onClose={() => setIsAsking(false)}
        title="换一个产品？"
        desc={`会清空「${name}」的档案。已经生成的方案和脚本仍在「最近产出」和「对话」里。`}
        dangerText="清空档案"
        onConfirm={clearProfile}
      />
    </>
  );
}
