// A model's replies about a work lie together, and each is read when its page asks: there may be hundreds.

/** Names the replies about one work; null forgets them all. */
export const workReplies = (projectId: string) => `replies/${projectId}`;

/** What `workReplies` named, for the place of one of them; nothing for all other places. */
export const repliesAround = (place: string) => /^replies\/[^/]+(?=\/)/.exec(place)?.[0];
