/** What the assistant says when the model has only acted. */
export function operationsDone(count: number): string {
  return `已执行 ${count} 个画布操作。`;
}
