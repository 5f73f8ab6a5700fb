import { User } from "lucide-react";
import styles from "./Avatar.module.css";
import { classNames } from "./classNames.ts";

/** A picture, else the first letter of the name, else a figure. */
export function Avatar({
  name = "",
  image,
  size = 30,
  className,
}: {
  name?: string;
  image?: string;
  size?: number;
  className?: string;
}) {
  const [letter] = name;
  return (
    <span
      className={classNames(styles.avatar, className)}
      style={{ width: size, height: size, fontSize: size * 0.46 }}
      aria-hidden
    >
      {image ? <img src={image} alt="" draggable={false} /> : (letter?.toUpperCase() ?? <User />)}
    </span>
  );
}
