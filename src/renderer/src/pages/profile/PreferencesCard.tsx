import { Plug, Settings, Store } from "lucide-react";
import type { AppSettings } from "../../../../shared/types/settings.ts";
import { ModelSelect } from "../../pickers/ModelSelect.tsx";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { go } from "../../shell/router.ts";
import { useSettings } from "../../stores/settings/settings.ts";
import { THEMES } from "../../stores/settings/themes.ts";
import { saveFailure, useSavePatch } from "../../stores/settings/useSavePatch.ts";
import { useToast } from "../../stores/ui/ui.ts";
import { Button } from "../../widgets/Button.tsx";
import { Chip } from "../../widgets/Chip.tsx";
import { ChoiceRow } from "../../widgets/ChoiceRow.tsx";
import { Field } from "../../widgets/Field.tsx";
import { TitledCard } from "../../widgets/TitledCard.tsx";

const SHORTCUTS = [
  { page: "settings", icon: Settings },
  { page: "market", icon: Store },
  { page: "mcp", icon: Plug },
] as const;

export function PreferencesCard({ settings }: { settings: AppSettings }) {
  const save = useSavePatch();
  const chooseModel = useSettings((store) => store.chooseModel);
  const toast = useToast();
  return (
    <TitledCard title="偏好">
      <ChoiceRow label="主题">
        {THEMES.map(({ theme, label }) => (
          <Chip key={theme} pressed={theme === settings.theme} onClick={() => void save({ theme })}>
            {label}
          </Chip>
        ))}
      </ChoiceRow>
      <Field label="默认文本模型">
        <ModelSelect
          placeholder="选择默认模型"
          onChange={async (model) => {
            if (!(await chooseModel(model))) toast(saveFailure(), "error");
          }}
        />
      </Field>
      <ChoiceRow label="快捷入口">
        {SHORTCUTS.map(({ page, icon: Icon }) => (
          <Button key={page} size="sm" icon={<Icon />} onClick={go[page]}>
            {PAGE_LABEL[page]}
          </Button>
        ))}
      </ChoiceRow>
    </TitledCard>
  );
}
