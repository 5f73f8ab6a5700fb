import { Trash2 } from "lucide-react";
import type { ReactNode } from "react";
import { Badge } from "./Badge.tsx";
import { IconButton } from "./IconButton.tsx";
import { ItemCard, type ItemCardProps } from "./ItemCard.tsx";
import { Switch } from "./Toggle.tsx";
import { useUnsavedValue } from "./useUnsavedValue.ts";

export interface ManagedCardProps extends Omit<ItemCardProps, "title" | "off"> {
  name: string;
  /** What the record is called in the names of its switch and its bin. */
  noun?: string;
  enabled: boolean;
  /** Badges that stand behind the one for a record that is switched off. */
  warnings?: ReactNode;
  deleteTitle: string;
  /** A promise while it is being saved. */
  onToggle: (enabled: boolean) => unknown;
  onDelete: () => void;
}

/** A record of the creator's that can be switched off and deleted: channels, accounts. */
export function ManagedCard({
  name,
  noun = "",
  enabled,
  badges,
  warnings,
  actions,
  deleteTitle,
  onToggle,
  onDelete,
  ...card
}: ManagedCardProps) {
  const [isOn, toggle] = useUnsavedValue(enabled, onToggle);
  return (
    <ItemCard
      {...card}
      off={!isOn}
      title={name}
      badges={
        <>
          {badges}
          {!isOn && <Badge soft>已停用</Badge>}
          {warnings}
        </>
      }
      actions={
        <>
          <Switch
            aria-label={`${isOn ? "停用" : "启用"}${noun} ${name}`}
            checked={isOn}
            onChange={toggle}
          />
          {actions}
          <IconButton
            icon={<Trash2 />}
            label={`删除${noun} ${name}`}
            title={deleteTitle}
            tone="danger"
            onClick={onDelete}
          />
        </>
      }
    />
  );
}
