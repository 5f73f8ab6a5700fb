import { Globe, RotateCw } from "lucide-react";
import { useEffect, useState } from "react";
import { BRAND } from "../../../../shared/brand.ts";
import { messageOf } from "../../../../shared/messageOf.ts";
import { api } from "../../api/bridge.ts";
import { useToast } from "../../stores/ui/ui.ts";
import { Button } from "../../widgets/Button.tsx";
import { FactList } from "../../widgets/FactList.tsx";
import { FormActions } from "../../widgets/Form.tsx";
import { TitledCard } from "../../widgets/TitledCard.tsx";

export function AboutCard() {
  const toast = useToast();
  const [site, setSite] = useState("检测中…");
  const [checking, setChecking] = useState(false);

  useEffect(() => {
    api.official.status().then(
      ({ ok }) => setSite(ok ? "在线" : "不可达"),
      () => setSite("不可达"),
    );
  }, []);

  async function checkUpdate() {
    setChecking(true);
    try {
      const { available, latestVersion, error } = await api.updates.check();
      if (error) toast(error, "error");
      else if (available) toast(`发现新版本 v${latestVersion}`);
      else toast("当前已是最新版本", "success");
    } catch (error) {
      toast(messageOf(error, "检查升级失败"), "error");
    }
    setChecking(false);
  }

  return (
    <TitledCard title={`关于 ${BRAND.nameZh}`}>
      <FactList
        facts={[
          ["版本", `v${BRAND.version}`],
          ["官网", site],
        ]}
      />
      <FormActions>
        <Button
          size="sm"
          icon={<Globe />}
          onClick={() => void api.official.openSite().catch(() => {})}
        >
          打开官网
        </Button>
        <Button
          size="sm"
          icon={<RotateCw />}
          busy={checking}
          busyText="检查中…"
          onClick={checkUpdate}
        >
          检查更新
        </Button>
      </FormActions>
    </TitledCard>
  );
}
