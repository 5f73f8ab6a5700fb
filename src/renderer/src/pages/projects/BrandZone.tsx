import { Plus } from "lucide-react";
import { BRAND } from "../../../../shared/brand.ts";
import { PROJECT_KINDS } from "../../../../shared/kinds.ts";
import { BrandMark } from "../../shell/BrandMark.tsx";
import { Button } from "../../widgets/Button.tsx";
import { KindBadge } from "../../widgets/KindBadge.tsx";
import styles from "./BrandZone.module.css";

/** Stands in the cards' place until there is a first project. */
export function BrandZone({ onCreate }: { onCreate: () => void }) {
  return (
    <div className={styles.zone}>
      <div className={styles.words}>
        <p className={styles.eyebrow}>
          {BRAND.nameZh} · {BRAND.nameEn} V{BRAND.version}
        </p>
        <h2 className={styles.slogan}>{BRAND.slogan}</h2>
        <p className={styles.sloganEn} lang="en">
          {BRAND.sloganEn}
        </p>
        <p className={styles.about}>
          从一句话设定开始：长篇小说、短剧、漫剧三种体裁，由 Agent
          按体裁规范装配大纲、角色卡、分镜与连贯性台账，全程留痕可复现。
        </p>
        <Button variant="primary" icon={<Plus />} onClick={onCreate}>
          新建第一部作品
        </Button>
        <div className={styles.kinds}>
          {PROJECT_KINDS.map((kind) => (
            <KindBadge key={kind} kind={kind} />
          ))}
        </div>
      </div>
      <div className={styles.picture} role="img" aria-label={`${BRAND.nameZh}标识`}>
        <BrandMark size={116} />
      </div>
    </div>
  );
}
