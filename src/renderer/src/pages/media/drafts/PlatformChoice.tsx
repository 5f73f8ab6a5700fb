import type { PublishPlatform } from "../../../../../shared/types/publish.ts";
import { Chip } from "../../../widgets/Chip.tsx";
import { ChoiceRow } from "../../../widgets/ChoiceRow.tsx";
import { PLATFORM_META, platformName } from "./platforms.ts";

export function PlatformChoice({
  label,
  platforms,
  chosen,
  disabled,
  onPress,
}: {
  label: string;
  platforms: readonly PublishPlatform[];
  chosen: readonly PublishPlatform[];
  disabled?: boolean;
  onPress: (platform: PublishPlatform) => void;
}) {
  return (
    <ChoiceRow label={label}>
      {platforms.map((platform) => {
        // A stored draft may name one that nobody knows.
        const Icon = PLATFORM_META[platform]?.icon;
        return (
          <Chip
            key={platform}
            icon={Icon && <Icon />}
            pressed={chosen.includes(platform)}
            disabled={disabled}
            onClick={() => onPress(platform)}
          >
            {platformName(platform)}
          </Chip>
        );
      })}
    </ChoiceRow>
  );
}
