import type { CharacterRole } from "../../../../../shared/types/project.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import type { Tone } from "../../../widgets/tone.ts";
import styles from "./CharacterDraftGrid.module.css";
import {
  type CharacterDraft,
  type CharacterFacts,
  factLabel,
  ROLE_TEXT,
  UNKNOWN,
} from "./characterDrafts.ts";

const ROLE_TONE: Partial<Record<CharacterRole, Tone>> = {
  protagonist: "gold",
  antagonist: "danger",
};

const ALWAYS_SHOWN = ["identity", "desire", "secret", "arc", "relations"] as const;
const SHOWN_IF_TOLD = ["appearance", "voice"] as const;

export function CharacterDraftGrid({ drafts }: { drafts: readonly CharacterDraft[] }) {
  return (
    <ul className={styles.grid}>
      {drafts.map((draft, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two of them may have one name
        <Draft key={place} draft={draft} />
      ))}
    </ul>
  );
}

function Draft({ draft }: { draft: CharacterDraft }) {
  const { name, aliases, role } = draft;
  const facts: (keyof CharacterFacts)[] = [
    ...ALWAYS_SHOWN,
    ...SHOWN_IF_TOLD.filter((fact) => draft[fact]),
  ];
  return (
    <li>
      <h4>
        <Badge soft tone={ROLE_TONE[role]}>
          {ROLE_TEXT[role]}
        </Badge>
        {name}
        {aliases.length > 0 && <small>（{aliases.join(" / ")}）</small>}
      </h4>
      <dl>
        {facts.map((fact) => (
          <div key={fact}>
            <dt>{factLabel(fact)}</dt>
            <dd>{draft[fact] || UNKNOWN}</dd>
          </div>
        ))}
      </dl>
    </li>
  );
}
