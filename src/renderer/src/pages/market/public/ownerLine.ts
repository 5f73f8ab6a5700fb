/** Whose a skill is, with one "@" whether the market sent one or not. */
export function ownerLine(namespace = "", version = "—"): string {
  return `@${namespace.replace(/^@/, "")} · v${version}`;
}
