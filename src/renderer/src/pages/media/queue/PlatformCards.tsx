import { Check, ExternalLink } from "lucide-react";
import type { PublishPlatform } from "../../../../../shared/types/publish.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { Card } from "../../../widgets/Card.tsx";
import { IconTile } from "../../../widgets/IconTile.tsx";
import { Section } from "../../../widgets/Section.tsx";
import { PLATFORM_IDS, PLATFORM_META } from "../drafts/platforms.ts";
import styles from "./PlatformCards.module.css";
import { openPlatformPage } from "./publishing.ts";

export function PlatformCards() {
  return (
    <Section
      title="平台"
      aside={<Badge>{PLATFORM_IDS.length} 个平台</Badge>}
      desc="一套内容底稿，四个平台的适配文案；规划能力围绕「内容形态」而非自动化发布。"
    >
      <div className={styles.box}>
        <div className={styles.platforms}>
          {PLATFORM_IDS.map((platform) => (
            <PlatformCard key={platform} platform={platform} />
          ))}
        </div>
      </div>
    </Section>
  );
}

function PlatformCard({ platform }: { platform: PublishPlatform }) {
  const { name, short, desc, caps, icon: Icon } = PLATFORM_META[platform];
  return (
    <Card className={styles.platform}>
      <header>
        <IconTile icon={<Icon />} tone="primary" />
        <h3>{name}</h3>
        <Badge>{short}</Badge>
      </header>
      <p>{desc}</p>
      <ul>
        {caps.map((cap) => (
          <li key={cap}>
            <Check aria-hidden />
            {cap}
          </li>
        ))}
      </ul>
      <footer>
        <small>需在平台页确认发布</small>
        <Button
          size="sm"
          endIcon={<ExternalLink />}
          onClick={() => void openPlatformPage(platform)}
        >
          去发布
        </Button>
      </footer>
    </Card>
  );
}
