// What another text, card or list took the place of can be taken back. Each place that replaces something
// has a list of its own for it, in the order in which it is offered, and changes that list through here.

/** What the rule has to know of a list's entries. */
export interface KeptRule<T> {
  /** A person wrote or changed it. All else can be made or opened again. */
  isOwn: (entry: T) => boolean;
  /** It has never stood there: it waits beside what a person wrote meanwhile. */
  isWaiting?: (entry: T) => boolean;
  /** Tells what one action replaced, which counts as one. */
  actionOf?: (entry: T) => string | undefined;
  /** Both would bring back the same. */
  isSame: (a: T, b: T) => boolean;
}

/** Of what a person wrote. Of the rest as many stay as there is room for then, the newest in any case. */
const KEPT_AT_MOST = 5;

/** After `leaving` was replaced in one action: a person's come first, and of them the newest. */
export function leave<T>(
  rule: KeptRule<T>,
  kept: readonly T[],
  leaving: readonly T[],
): readonly T[] {
  const isKnown = (entry: T) => kept.some((each) => rule.isSame(each, entry) && rule.isOwn(each));
  const fresh = leaving.filter((entry) => rule.isOwn(entry) || !isKnown(entry));
  if (fresh.length === 0) return kept;
  const actions = [[...fresh], ...actionsIn(rule, without(rule, kept, fresh))];
  const ranks = actions.map((action) => rankOf(rule, action));
  const ofRank = (wanted: Rank) => actions.filter((_, place) => ranks[place] === wanted);
  const own = ofRank("own").slice(0, KEPT_AT_MOST);
  const room = Math.max(1, KEPT_AT_MOST - own.length);
  return [...ofRank("waiting").slice(0, room), ...own, ...ofRank("other").slice(0, room)].flat();
}

/** What the next line offers: all that one action replaced. `isThere`: it stands there again anyway. */
export function offer<T>(
  rule: KeptRule<T>,
  kept: readonly T[],
  isThere: (entry: T) => boolean = () => false,
): readonly T[] {
  return actionsIn(rule, kept).find((action) => !action.every(isThere)) ?? [];
}

/** After `wanted`, with all that went in the same action, came back in the place of `displaced`. */
export function takeBack<T>(
  rule: KeptRule<T>,
  kept: readonly T[],
  wanted: T,
  displaced: readonly T[],
): readonly T[] {
  const others = drop(rule, kept, wanted);
  return [...without(rule, others, displaced), ...displaced];
}

/** After a person gave `unwanted` up, with all that went in the same action. */
export function drop<T>(rule: KeptRule<T>, kept: readonly T[], unwanted: T): readonly T[] {
  const gone = togetherWith(rule, kept, unwanted);
  return kept.filter((entry) => !gone.includes(entry));
}

/** All that went in the same action, which comes back and is given up as one. */
export function togetherWith<T>(rule: KeptRule<T>, kept: readonly T[], entry: T): readonly T[] {
  const isIt = (each: T) => rule.isSame(each, entry);
  return actionsIn(rule, kept).find((action) => action.some(isIt)) ?? [];
}

function without<T>({ isSame }: KeptRule<T>, kept: readonly T[], others: readonly T[]): T[] {
  return kept.filter((entry) => !others.some((other) => isSame(entry, other)));
}

function actionsIn<T>({ actionOf }: KeptRule<T>, kept: readonly T[]): T[][] {
  const actions = new Map<unknown, T[]>();
  for (const entry of kept) {
    const action = actionOf?.(entry) ?? entry;
    actions.set(action, [...(actions.get(action) ?? []), entry]);
  }
  return [...actions.values()];
}

type Rank = "waiting" | "own" | "other";

function rankOf<T>({ isOwn, isWaiting }: KeptRule<T>, action: readonly T[]): Rank {
  if (isWaiting && action.some(isWaiting)) return "waiting";
  return action.some(isOwn) ? "own" : "other";
}
