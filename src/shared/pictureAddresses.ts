/** Where the window finds pictures that lie on this computer, on its own origin. */
export const PICTURES = "/pictures/";
const OF_WORKS = `${PICTURES}work/`;
const OF_CHATS = `${PICTURES}chat/`;
const ANYWHERE = `${PICTURES}file/`;

/** A picture that belongs to a work; without a name, how the addresses of all its pictures begin. */
export function workPictureAddress(projectId: string, name = ""): string {
  return `${OF_WORKS}${encodeURIComponent(projectId)}/${name}`;
}

export function workPictureIn(address: string): { projectId: string; name: string } | null {
  const [projectId, name, ...rest] = partsAfter(OF_WORKS, address);
  return projectId && name && rest.length === 0 ? { projectId, name } : null;
}

/** A picture that a model has put into its reply. */
export function chatPictureAddress(sessionId: string, name: string): string {
  return `${OF_CHATS}${encodeURIComponent(sessionId)}/${name}`;
}

export function chatPictureIn(address: string): { sessionId: string; name: string } | null {
  const [sessionId, name, ...rest] = partsAfter(OF_CHATS, address);
  return sessionId && name && rest.length === 0 ? { sessionId, name } : null;
}

/** A picture that stays where the creator has it; `place` is a path or a file address, half-typed too. */
export function pictureFileAddress(place: string): string {
  return ANYWHERE + encodeURIComponent(place.replace(/\p{Surrogate}/gu, ""));
}

export function pictureFileIn(address: string): string | null {
  return partsAfter(ANYWHERE, address)[0] ?? null;
}

function partsAfter(start: string, address: string): string[] {
  if (!address.startsWith(start)) return [];
  try {
    return address.slice(start.length).split("/").map(decodeURIComponent);
  } catch {
    return [];
  }
}
