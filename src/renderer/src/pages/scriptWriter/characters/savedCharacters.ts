import { PROJECT_MISSING } from "../../../../../shared/projectMissing.ts";
import type { CharacterCard } from "../../../../../shared/types/project.ts";
import { forgetKept, keptByWork } from "../../../stores/projects/keptByWork.ts";
import { useProjects } from "../../../stores/projects/projects.ts";
import { keepTyped } from "../../../stores/typed/keepTyped.ts";
import type { CharacterDraft } from "./characterDrafts.ts";
import { mergeCharacterCards } from "./mergeCharacters.ts";

interface ReplacedCard {
  before: CharacterCard;
  after: CharacterCard;
}

/** By work, the cards that saves have changed. */
export const useReplacedCards = keptByWork<readonly ReplacedCard[]>();
keepTyped("replacedCards", useReplacedCards, (works) => works, []);

const isSame = (a: CharacterCard, b: CharacterCard) => JSON.stringify(a) === JSON.stringify(b);

/** Merges the drafts into the characters as they are stored now. A failure reaches the caller. */
export async function saveCharacters(
  projectId: string,
  drafts: readonly CharacterDraft[],
): Promise<void> {
  const earlier = useReplacedCards.getState()[projectId] ?? [];
  let replaced: ReplacedCard[] = [];
  const saved = await useProjects.getState().editProject(projectId, ({ characters: before }) => {
    const characters = mergeCharacterCards(before, drafts, Date.now());
    replaced = before
      .map((card, place) => ({
        // Through several saves the way leads back to what stood there first.
        before: earlier.find(({ after }) => isSame(after, card))?.before ?? card,
        after: characters[place] ?? card,
      }))
      .filter(({ before, after }) => !isSame(before, after));
    return { characters };
  });
  if (!saved) throw new Error(PROJECT_MISSING);
  useReplacedCards.setState({ [projectId]: replaced });
}

/** Puts the replaced cards back, but for those that have been changed again. */
export async function takeCharactersBack(projectId: string): Promise<void> {
  const replaced = useReplacedCards.getState()[projectId] ?? [];
  const saved = await useProjects.getState().editProject(projectId, ({ characters }) => ({
    characters: characters.map(
      (card) => replaced.find(({ after }) => isSame(after, card))?.before ?? card,
    ),
  }));
  if (!saved) throw new Error(PROJECT_MISSING);
  forgetKept(useReplacedCards, projectId);
}
