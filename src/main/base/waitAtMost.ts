/** Waits for work, but no longer than `ms`: it may go on without anybody waiting. */
export async function waitAtMost(ms: number, work: Promise<unknown> | undefined): Promise<void> {
  let patience: NodeJS.Timeout | undefined;
  const givenUp = new Promise<void>((resolve) => {
    patience = setTimeout(resolve, ms);
  });
  try {
    await Promise.race([work, givenUp]);
  } finally {
    clearTimeout(patience);
  }
}
