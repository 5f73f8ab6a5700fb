import type { KeyboardEvent, MouseEvent } from "react";

/**
 * For what a button of its own may take away: the second click of two, or the repeat of a held key, would
 * fall on the next one, which nobody has read yet.
 */
export const onePress = {
  onClickCapture: (click: MouseEvent) => {
    if (click.detail > 1) click.stopPropagation();
  },
  onKeyDownCapture: (press: KeyboardEvent) => {
    if (press.repeat && press.key === "Enter") press.preventDefault();
  },
};
