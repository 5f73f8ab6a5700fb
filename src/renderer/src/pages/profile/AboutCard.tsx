import { Globe, RotateCw } from "lucide-react";
import { BRAND } from "../../../../shared/brand.ts";
import { useOpenSite } from "../../stores/official/site.ts";
import { useOfficialStatus } from "../../stores/official/useOfficialStatus.ts";
import { useUpdateCheck } from "../../stores/updates/useUpdateCheck.ts";
import { Button } from "../../widgets/Button.tsx";
import { FactList } from "../../widgets/FactList.tsx";
import { FormActions } from "../../widgets/Form.tsx";
import { TitledCard } from "../../widgets/TitledCard.tsx";

export function AboutCard() {
  const { status } = useOfficialStatus();
  const { checking, check } = useUpdateCheck();
  const openSite = useOpenSite();
  const site = status && (status.ok ? "在线" : "不可达");
  return (
    <TitledCard title={`关于 ${BRAND.nameZh}`}>
      <FactList
        facts={[
          ["版本", `v${BRAND.version}`],
          ["官网", site ?? "检测中…"],
        ]}
      />
      <FormActions>
        <Button size="sm" icon={<Globe />} onClick={() => void openSite()}>
          打开官网
        </Button>
        <Button size="sm" icon={<RotateCw />} busy={checking} busyText="检查中…" onClick={check}>
          检查更新
        </Button>
      </FormActions>
    </TitledCard>
  );
}
