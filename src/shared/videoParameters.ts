/** Begins the line that the gateway's channel adds to a shot's prompt. It means nothing to others. */
export const PARAMETERS = "【参数】";

/** It always ends with the duration. */
const PARAMETER_LINE = new RegExp(`^${PARAMETERS}(?:.+ · )?[\\d.]+s$`);

export function withoutParameters(prompt: string): string {
  const lines = prompt.split("\n");
  const others = lines.filter((line) => !PARAMETER_LINE.test(line.trim()));
  return others.length === lines.length ? prompt : others.join("\n").trim();
}
