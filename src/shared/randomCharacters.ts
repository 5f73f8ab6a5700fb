/** Digits and lower-case letters that set ids made in one moment apart; no secret. */
export function randomCharacters(count: number): string {
  return Math.floor(Math.random() * 36 ** count)
    .toString(36)
    .padStart(count, "0");
}
