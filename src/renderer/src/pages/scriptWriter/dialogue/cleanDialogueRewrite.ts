/** The rewritten text alone, without what models like to put around it. */
export function cleanDialogueRewrite(reply: string): string {
  return (
    reply
      .replace(/\r\n/g, "\n")
      .trim()
      .replace(/^```(?:markdown|md|txt|text)?[^\S\n]*\n((?:(?!```).)*)\n```$/is, (_, body) =>
        body.trim(),
      )
      .replace(/^(?:改写后|改写结果|改写|修改后|润色后|台词改写)\s*[：:]\s*/, "")
      .replace(/^【改写】\s*/, "")
      .replace(/【改写结束】$/, "")
      .trimEnd()
      // Around all of it, not the quotes of a first line and of a last one.
      .replace(/^“([^“”]*)”$/, "$1")
      .replace(/^"([^"]*)"$/, "$1")
      .trim()
  );
}
