import { isSame } from "../../../../../shared/isSame.ts";
import { drop, type KeptRule, leave, offer, takeBack } from "../../../../../shared/keptRule.ts";
import { randomCharacters } from "../../../../../shared/randomCharacters.ts";
import type { CharacterCard } from "../../../../../shared/types/project.ts";
import { PROJECT_MISSING } from "../../../../../shared/work/projectMissing.ts";
import { byWork } from "../../../stores/projects/byWork.ts";
import { useProjects } from "../../../stores/projects/projects.ts";
import { saveTyped } from "../../../stores/typed/saveTyped.ts";
import type { CharacterDraft } from "./characterDrafts.ts";
import { mergeCharacterCards } from "./mergeCharacters.ts";

interface ReplacedCard {
  before: CharacterCard;
  /** What took its place. */
  after: CharacterCard;
  /** One save's, or one way back's, share it. */
  action?: string;
  /** `after` had stood there before: no save made it. */
  cameBack?: boolean;
}

type Field = keyof CharacterCard;

const changedIn = ({ before, after }: ReplacedCard) =>
  (Object.keys(before) as Field[]).filter((field) => !isSame(before[field], after[field]));

const pick = (card: CharacterCard, fields: readonly Field[]): Partial<CharacterCard> =>
  Object.fromEntries(fields.map((field) => [field, card[field]]));

/** What it brings back; all else in the card stays. */
const fieldsOf = (one: ReplacedCard) => pick(one.before, changedIn(one));

const RULE: KeptRule<ReplacedCard> = {
  isOwn: () => true,
  // An earlier version kept one action, without a name.
  actionOf: ({ action = "" }) => action,
  isSame: (a, b) => a.before.id === b.before.id && isSame(fieldsOf(a), fieldsOf(b)),
};

type Replaced = readonly ReplacedCard[];

/** By work, what has changed in its cards. */
const useReplacedCards = byWork<Replaced>();
const saver = saveTyped("replacedCards", useReplacedCards, (works) => works, []);

export function useOfferedCards(projectId: string): Replaced {
  return offer(RULE, useReplacedCards((works) => works[projectId]) ?? []);
}

const replacedIn = (projectId: string) => useReplacedCards.getState()[projectId] ?? [];

/** A failure reaches the caller, and leaves everything as it was. */
async function change(
  projectId: string,
  edit: (cards: readonly CharacterCard[], replaced: Replaced) => [CharacterCard[], Replaced],
): Promise<void> {
  const earlier = replacedIn(projectId);
  const setReplaced = (replaced: Replaced) => useReplacedCards.setState({ [projectId]: replaced });
  const saving = useProjects.getState().editProject(projectId, async (project) => {
    const [characters, replaced] = edit(project.characters, earlier);
    setReplaced(replaced.filter((one) => isMissingIn(characters, one)));
    // First: the program may end as soon as the new ones are stored.
    await saver.write();
    return { characters };
  });
  try {
    if (!(await saving)) throw new Error(PROJECT_MISSING);
  } catch (error) {
    setReplaced(earlier);
    throw error;
  }
}

function isMissingIn(cards: readonly CharacterCard[], one: ReplacedCard): boolean {
  const now = cards.find(({ id }) => id === one.before.id);
  return !now || !isSame(now, { ...now, ...fieldsOf(one) });
}

/** The cards of one action that are others now. */
function changed(
  before: readonly CharacterCard[],
  after: readonly CharacterCard[],
): ReplacedCard[] {
  const action = randomCharacters(10);
  return before.flatMap((card, place) => {
    const now = after[place] ?? card;
    return isSame(card, now) ? [] : { before: card, after: now, action };
  });
}

/** Merges the drafts into the characters as they are stored now. */
export function saveCharacters(
  projectId: string,
  drafts: readonly CharacterDraft[],
): Promise<void> {
  return change(projectId, (cards, replaced) => {
    const merged = mergeCharacterCards(cards, drafts, Date.now());
    const leaving = changed(cards, merged).map((one) => ({
      ...one,
      before: asWritten(one.before, replaced),
    }));
    return [merged, leave(RULE, replaced, leaving)];
  });
}

/** What a save made of the card, and nobody has changed since, is as it was before. */
function asWritten(card: CharacterCard, replaced: Replaced): CharacterCard {
  const saves = replaced.filter(({ after, cameBack }) => after.id === card.id && !cameBack);
  const written = saves.map((one) => {
    const isUntouched = (field: Field) => isSame(card[field], one.after[field]);
    return pick(one.before, changedIn(one).filter(isUntouched));
  });
  return Object.assign({ ...card }, ...written);
}

/** Puts back what one action has replaced. */
export function takeCharactersBack(projectId: string): Promise<void> {
  return change(projectId, (cards, replaced) => {
    const wanted = offer(RULE, replaced);
    const [first] = wanted;
    if (!first) throw new Error("换下的角色卡已经不在了。");
    const isOf = (card: CharacterCard) => (one: ReplacedCard) => one.before.id === card.id;
    const back = cards.map((card) =>
      Object.assign({ ...card }, ...wanted.filter(isOf(card)).map(fieldsOf)),
    );
    const deleted = wanted.filter(({ before }) => !cards.some(({ id }) => id === before.id));
    const displaced = changed(cards, back).map((one) => ({ ...one, cameBack: true }));
    return [
      [...back, ...deleted.map(({ before }) => before)],
      takeBack(RULE, replaced, first, displaced),
    ];
  });
}

export function dropCharacters(projectId: string): void {
  const replaced = replacedIn(projectId);
  const [first] = offer(RULE, replaced);
  if (first) useReplacedCards.setState({ [projectId]: drop(RULE, replaced, first) });
}
