import { PackagePlus } from "lucide-react";
import { useState } from "react";
import { MAX_PRODUCT_OUTPUTS } from "../../product/outputs.ts";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { Button } from "../../widgets/Button.tsx";
import { ConfirmDialog } from "../../widgets/ConfirmDialog.tsx";
import { beginNextProduct, useProfileForm } from "./profileForm.ts";

/** For the next product's film: it takes nothing over from the one before. */
export function NextProduct() {
  const name = useProfileForm(({ profile }) => profile.name.trim());
  const [isAsking, setIsAsking] = useState(false);
  return (
    <>
      <Button variant="quiet" icon={<PackagePlus />} onClick={() => setIsAsking(true)}>
        换一个产品
      </Button>
      <ConfirmDialog
        open={isAsking}
        onClose={() => setIsAsking(false)}
        title="换一个产品？"
        desc={`会清空「${name || "未命名产品"}」的档案，宣传片和带货都从头开始。已经生成的方案和脚本仍在「${PAGE_LABEL.chat}」里；「最近产出」一共只留最新的 ${MAX_PRODUCT_OUTPUTS} 条。`}
        dangerText="清空档案"
        onConfirm={beginNextProduct}
      />
    </>
  );
}
