import { ExternalLink as Mark } from "lucide-react";
import type { ReactNode } from "react";
import styles from "./ExternalLink.module.css";

/** Opens in the system browser. */
export function ExternalLink({
  href,
  title,
  children,
}: {
  href: string;
  title?: string;
  children: ReactNode;
}) {
  return (
    <a className={styles.link} href={href} title={title} target="_blank" rel="noopener noreferrer">
      {children}
      <Mark aria-hidden />
    </a>
  );
}
