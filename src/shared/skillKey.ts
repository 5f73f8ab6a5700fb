/** Tells skills apart whose folders share a name: "community/poetry". */
export function skillKey({ namespace, id }: { namespace: string; id: string }): string {
  return `${namespace}/${id}`;
}
