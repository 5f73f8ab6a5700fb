import type { ComponentProps } from "react";
import styles from "./Card.module.css";
import { classNames } from "./classNames.ts";

export interface CardProps extends ComponentProps<"div"> {
  /** Makes the whole card one button; controls inside it keep their own clicks. */
  onPress?: () => void;
  /** The accessible name of that button. */
  pressLabel?: string;
}

export function Card({ onPress, pressLabel, className, children, ...rest }: CardProps) {
  return (
    <div {...rest} className={classNames(styles.card, onPress && styles.pressable, className)}>
      {onPress && (
        <button type="button" className={styles.press} aria-label={pressLabel} onClick={onPress} />
      )}
      {children}
    </div>
  );
}
