/** Whether the words name a card: by its title, or as "第3章" is by its number alone. */
export function isNamed(cardTitle: string, words: string): boolean {
  const title = cardTitle.trim();
  const [number] = /^第[^\s第]+?[章集话回]/.exec(title) ?? [];
  return title !== "" && (words.includes(title) || (!!number && words.includes(number)));
}
