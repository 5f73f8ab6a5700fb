import { ArrowRight, Check, Film } from "lucide-react";
import { Badge } from "../../widgets/Badge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { Card } from "../../widgets/Card.tsx";
import { IconTile } from "../../widgets/IconTile.tsx";
import { Note } from "../../widgets/Note.tsx";
import styles from "./ModuleCards.module.css";
import { enterModule, MODULES } from "./productModules.ts";

export function ModuleCards() {
  return (
    <section className={styles.modules} aria-label="产品策划模块">
      {MODULES.map(({ id, title, icon: Icon, tone, desc, caps, actionLabel }) => (
        <Card key={id} className={styles.module}>
          <header className={styles.head}>
            <IconTile icon={<Icon />} tone={tone} size={40} />
            <h2>{title}</h2>
            <Badge soft tone="success">
              可用
            </Badge>
          </header>
          <p className={styles.desc}>{desc}</p>
          <ul className={styles.caps}>
            {caps.map((cap) => (
              <li key={cap}>
                <Check aria-hidden />
                {cap}
              </li>
            ))}
          </ul>
          <footer className={styles.foot}>
            <Note icon={<Film aria-hidden />}>产物：脚本 + 提示词包 + 项目包</Note>
            <Button endIcon={<ArrowRight />} onClick={() => enterModule(id)}>
              {actionLabel}
            </Button>
          </footer>
        </Card>
      ))}
    </section>
  );
}
