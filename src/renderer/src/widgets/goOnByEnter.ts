import type { KeyboardEvent } from "react";

/** For the first field of a dialog that makes something: Enter goes on to the next one, and makes nothing yet. */
export function goOnByEnter(event: KeyboardEvent<HTMLInputElement>): void {
  if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
  event.preventDefault();
  const field = event.currentTarget;
  const dialog = field.closest("[role=dialog]");
  const fields = [...(dialog?.querySelectorAll<HTMLElement>("input, textarea") ?? [])];
  fields[fields.indexOf(field) + 1]?.focus();
}
