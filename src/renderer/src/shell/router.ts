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

/** Answers true, or the address to go back to. */
type RouteGuard = (next: HashRoute) => true | Promise<true | string>;

let routeGuard: RouteGuard | null = null;
/** Counts the addresses that were gone to: while a guard thinks, the creator may go on. */
let moves = 0;

/** From now on each new address is shown only when `guard` agrees, until the function returned is called. */
export function guardRoute(guard: RouteGuard): () => void {
  routeGuard = guard;
  return () => {
    if (routeGuard === guard) routeGuard = null;
  };
}

async function showAddress(): Promise<void> {
  moves += 1;
  const move = moves;
  const next = parseHash(location.hash);
  const first = routeGuard?.(next) ?? true;
  // Readers hear of an unguarded address at once.
  const answer = first === true || (await first);
  if (move !== moves) return;
  if (answer === true) useRoute.setState(next, true);
  else history.replaceState(null, "", answer);
}

window.addEventListener("hashchange", showAddress);

/** Goes to "workbench/<project id>" and the like; a path that begins with "#" is used unchanged. */
export function navigate(path: string): void {
  const before = location.hash;
  location.hash = fragmentOf(path);
  // The window stays silent about an address that it already shows.
  if (location.hash === before) void showAddress();
}

/** Like `navigate`, but the new address takes the place of the current one in the history. */
export function replaceRoute(path: string): void {
  history.replaceState(null, "", fragmentOf(path));
  useRoute.setState(parseHash(location.hash), true);
}

function fragmentOf(path: string): string {
  return path.startsWith("#") ? path : `#/${path.replace(/^\//, "")}`;
}

const to = (page: PageId) => () => navigate(page);
const toOneOf = (page: PageId) => (id?: string) => navigate(id ? `${page}/${id}` : page);

/** The steps of the script writer, as its address names them. */
export type WriterStepId = "parse" | "diagnose" | "outline" | "characters" | "dialogue" | "shots";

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
  /** "scriptWriter/<project id>/<step>": without a step the page chooses one. */
  scriptWriter: (projectId?: string, step?: WriterStepId) =>
    navigate(["scriptWriter", projectId, projectId && step].filter(Boolean).join("/")),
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
} satisfies Record<PageId, (...ids: never[]) => void>;
