import { ArrowLeft } from "lucide-react";
import type { ReactNode } from "react";
import { Button } from "./Button.tsx";
import styles from "./DetailDrawer.module.css";
import { Drawer } from "./Drawer.tsx";
import { PageLoading } from "./EmptyState.tsx";
import { SkeletonLine } from "./Skeleton.tsx";

/** All about one entry of a list, beside the list. */
export function DetailDrawer({
  label,
  loading,
  glyph,
  name,
  byline,
  footer,
  onClose,
  children,
}: {
  label: string;
  /** The sentence shown while the entry is on its way; its head is empty then. */
  loading?: string | false;
  glyph?: ReactNode;
  name: string;
  byline?: ReactNode;
  footer?: ReactNode;
  onClose: () => void;
  children?: ReactNode;
}) {
  return (
    <Drawer
      open
      onClose={onClose}
      label={label}
      lead={
        <>
          <Button className={styles.back} variant="quiet" icon={<ArrowLeft />} onClick={onClose}>
            返回
          </Button>
          {!loading && glyph}
        </>
      }
      title={
        loading ? <SkeletonLine w={160} h={16} /> : <span className={styles.name}>{name}</span>
      }
      subtitle={!loading && byline}
      footer={footer}
    >
      {loading ? <PageLoading label={loading} /> : <div className={styles.body}>{children}</div>}
    </Drawer>
  );
}
