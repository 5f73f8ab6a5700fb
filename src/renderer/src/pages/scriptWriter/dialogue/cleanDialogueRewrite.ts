/** The rewritten text alone, without the marks and quotes that models like to put around it. */
export function cleanDialogueRewrite(reply: string): string {
  return (
    reply
      .trim()
      .replace(/^【改写】\s*/, "")
      .replace(/【改写结束】$/, "")
      .trimEnd()
      // Around all of it, not the quotes of a first line and of a last one.
      .replace(/^“([^“”]*)”$/, "$1")
      .replace(/^"([^"]*)"$/, "$1")
      .trim()
  );
}
