/** From there on out only the names can be read. */
const FAR_OUT = 0.4;

/** Far out a card is its name alone, in large letters. Answers whether that is a change. */
export function showNameAlone(card: HTMLElement, zoom: number): boolean {
  const isFar = zoom < FAR_OUT;
  if (card.hasAttribute("data-far") === isFar) return false;
  card.toggleAttribute("data-far", isFar);
  return true;
}

/** Changes some of the cards, for each is laid out anew; answers whether more are to follow. */
export function showNames(cards: Iterable<HTMLElement>, zoom: number, most: number): boolean {
  let changes = 0;
  for (const card of cards) {
    if (showNameAlone(card, zoom)) changes += 1;
    if (changes >= most) return true;
  }
  return false;
}
