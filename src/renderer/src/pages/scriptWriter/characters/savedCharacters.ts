import { isSame } from "../../../../../shared/isSame.ts";
import type { CharacterCard } from "../../../../../shared/types/project.ts";
import { PROJECT_MISSING } from "../../../../../shared/work/projectMissing.ts";
import { forgetKept, keptByWork } from "../../../stores/projects/keptByWork.ts";
import { useProjects } from "../../../stores/projects/projects.ts";
import { keepTyped } from "../../../stores/typed/keepTyped.ts";
import { changeAgain, changeOf } from "../../../stores/typed/recordChange.ts";
import type { CharacterDraft } from "./characterDrafts.ts";
import { mergeCharacterCards } from "./mergeCharacters.ts";

interface ReplacedCard {
  before: CharacterCard;
  after: CharacterCard;
}

/** By work, the cards that saves have changed. */
export const useReplacedCards = keptByWork<readonly ReplacedCard[]>();
const kept = keepTyped("replacedCards", useReplacedCards, (works) => works, []);

/** The card as it was before it was replaced, with what has been changed in it since. */
function asBefore(card: CharacterCard, replaced: readonly ReplacedCard[]): CharacterCard {
  const its = replaced.filter(({ after }) => after.id === card.id);
  const { before, after } = its.find(({ after }) => isSame(after, card)) ?? its[0] ?? {};
  const change = changeOf(after, before);
  return change ? (changeAgain(card, change).value as CharacterCard) : card;
}

/** Merges the drafts into the characters as they are stored now. A failure reaches the caller. */
export async function saveCharacters(
  projectId: string,
  drafts: readonly CharacterDraft[],
): Promise<void> {
  const earlier = useReplacedCards.getState()[projectId] ?? [];
  let replaced: ReplacedCard[] = [];
  const offer = (cards: readonly ReplacedCard[]) =>
    useReplacedCards.setState({ [projectId]: cards });
  const saving = useProjects.getState().editProject(projectId, ({ characters: before }) => {
    const characters = mergeCharacterCards(before, drafts, Date.now());
    replaced = before
      .map((card, place) => ({
        // Through several saves the way leads back to what stood there first.
        before: asBefore(card, earlier),
        after: characters[place] ?? card,
      }))
      .filter(({ before, after }) => !isSame(before, after));
    // The program may end as soon as the new ones are stored.
    offer([...earlier, ...replaced]);
    void kept.write();
    return { characters };
  });
  const isSaved = await saving.finally(() => offer(earlier));
  if (!isSaved) throw new Error(PROJECT_MISSING);
  offer(replaced);
}

/** Puts the replaced cards back. */
export async function takeCharactersBack(projectId: string): Promise<void> {
  const replaced = useReplacedCards.getState()[projectId] ?? [];
  const saved = await useProjects.getState().editProject(projectId, ({ characters }) => ({
    characters: characters.map((card) => asBefore(card, replaced)),
  }));
  if (!saved) throw new Error(PROJECT_MISSING);
  forgetKept(useReplacedCards, projectId);
}
