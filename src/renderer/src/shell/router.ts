import { create } from "zustand";

export const PAGES = [
  "home",
  "tasks",
  "chat",
  "novel",
  "comic",
  "product",
  "music",
  "media",
  "canvas",
  "docs",
  "director",
  "scriptWriter",
  "capcut",
  "idea",
  "outlinePlan",
  "polish",
  "promoVideo",
  "selling",
  "market",
  "mcp",
  "settings",
  "profile",
  "projects",
  "workbench",
  "account",
] as const;

export type PageId = (typeof PAGES)[number];

export interface HashRoute {
  page: PageId;
  params: string[];
}

export function parseHash(hash: string): HashRoute {
  const [first, ...params] = hash.replace(/^#\/?/, "").split("/").filter(Boolean);
  return { page: PAGES.find((id) => id === first) ?? "home", params: params.map(decodeParam) };
}

/** The engine encodes what it must and leaves a percent sign alone: a work's id may hold one. */
function decodeParam(text: string): string {
  return text.replace(/(%[0-9a-f]{2})+/gi, (codes) => {
    try {
      return decodeURIComponent(codes);
    } catch {
      return codes;
    }
  });
}

/** The current page and its parameters. A silent `history.replaceState` leaves them as they were. */
export const useRoute = create<HashRoute>(() => parseHash(location.hash));

function announceRoute(): void {
  useRoute.setState(parseHash(location.hash), true);
}

type RouteGuard = (next: HashRoute) => boolean | Promise<boolean>;

let routeGuard: RouteGuard | null = null;

/**
 * From now on each new address is shown only when `guard` answers true; one that answers false puts
 * its own address back. Ends when the function returned is called.
 */
export function guardRoute(guard: RouteGuard): () => void {
  routeGuard = guard;
  return () => {
    if (routeGuard === guard) routeGuard = null;
  };
}

window.addEventListener("hashchange", async () => {
  const mayShow = routeGuard?.(parseHash(location.hash)) ?? true;
  if (mayShow === true || (await mayShow)) announceRoute();
});

/** Goes to "workbench/<project id>" and the like; a path that begins with "#" is used unchanged. */
export function navigate(path: string): void {
  const before = location.hash;
  location.hash = fragmentOf(path);
  // The window stays silent about an address that it already shows.
  if (location.hash === before) announceRoute();
}

/** Like `navigate`, but the new address takes the place of the current one in the history. */
export function replaceRoute(path: string): void {
  history.replaceState(null, "", fragmentOf(path));
  announceRoute();
}

function fragmentOf(path: string): string {
  return path.startsWith("#") ? path : `#/${path.replace(/^\//, "")}`;
}

const to = (page: PageId) => () => navigate(page);
const toOneOf = (page: PageId) => (id?: string) => navigate(id ? `${page}/${id}` : page);

/** One way to each page. */
export const go = {
  home: to("home"),
  tasks: to("tasks"),
  chat: toOneOf("chat"),
  novel: to("novel"),
  comic: to("comic"),
  product: to("product"),
  music: to("music"),
  media: to("media"),
  canvas: toOneOf("canvas"),
  docs: toOneOf("docs"),
  director: toOneOf("director"),
  scriptWriter: toOneOf("scriptWriter"),
  capcut: toOneOf("capcut"),
  idea: to("idea"),
  outlinePlan: to("outlinePlan"),
  polish: to("polish"),
  promoVideo: to("promoVideo"),
  selling: to("selling"),
  market: to("market"),
  mcp: to("mcp"),
  settings: to("settings"),
  profile: to("profile"),
  projects: to("projects"),
  workbench: (projectId: string, chapterId?: string) =>
    navigate(`workbench/${projectId}${chapterId ? `/${chapterId}` : ""}`),
  account: to("account"),
} satisfies Record<PageId, (...ids: string[]) => void>;
