/*
 * Runs two mock HTTP services, an official site and a public skill market, over the same small
 * core. Each supplies a function from a URL to an answer; startMarket feeds it the parsed request,
 * and send turns the kind of value returned into a file, a redirect, JSON or a 404. Packages are
 * zipped from the entries themselves, at start for the site and on request for the market.
 */
import type { IncomingMessage, ServerResponse } from "node:http";
import type { OfficialMarketItem } from "../../shared/types/official.ts";
import { MOCK_STYLES, MOCK_UPDATE } from "./mockGatewayFeeds.ts";
import { MOCK_MARKET_SKILLS, MOCK_SITE_ITEMS, type MockMarketSkill } from "./mockMarketItems.ts";
import { type MockService, startMockService } from "./mockService.ts";
import { zipOf } from "./zip.ts";

/** A buffer goes out as it is, a text redirects there, anything else is JSON. */
type Answer = Buffer | string | object | undefined;

export interface MockSite extends MockService {
  items: OfficialMarketItem[];
  /** By item id: what the site holds to be downloaded. */
  packages: Map<string, Buffer>;
}

/** Stands in for the official site: its health, its market, its styles and its version feed. */
export async function startMockSite(items = MOCK_SITE_ITEMS): Promise<MockSite> {
  // Only the skills present at start get a package. An item added later needs its own entry in the
  // map, or its download answers 404.
  const packages = new Map(
    items.filter(({ type }) => type === "skill").map(({ id, ...skill }) => [id, packageOf(skill)]),
  );
  const site = { items, packages };
  const service = await startMarket(({ pathname, searchParams: query }) => {
    if (pathname === "/api/health") return { ok: true, version: "2.3.0", uptime: 3600 };
    if (pathname === "/api/styles") {
      return { items: MOCK_STYLES.filter(({ kind }) => kind === query.get("kind")) };
    }
    if (pathname === "/api/updates/latest.json") return MOCK_UPDATE;
    if (pathname === "/api/skills") return listed(site.items, query);
    // "/api/skills/item-ledger/download" gives the id "item-ledger" and a download part; without
    // that suffix the item itself is returned. A path that does not match leaves the id empty,
    // which finds nothing.
    const [, id = "", download] = /^\/api\/skills\/([^/]+)(\/download)?$/.exec(pathname) ?? [];
    const item = site.items.find((candidate) => candidate.id === decodeURIComponent(id));
    return download ? item && site.packages.get(item.id) : item && { item };
  });
  // The handler goes on reading the site object, so change the list and the map in place:
  // assigning a new list to the returned object would not reach it.
  return Object.assign(service, site);
}

/**
 * A filter that is missing from the query lets everything through, but page and pageSize must be
 * sent: without them both are 0 and the slice is empty.
 */
function listed(items: OfficialMarketItem[], query: URLSearchParams): object {
  const page = Number(query.get("page"));
  const pageSize = Number(query.get("pageSize"));
  const found = items.filter(
    ({ type, category, name, description }) =>
      type === (query.get("type") ?? type) &&
      category === (query.get("category") ?? category) &&
      `${name}${description}`.includes(query.get("q") ?? ""),
  );
  // Pages count from 1. With 14 matches, page 2 of size 10 starts at 10 and holds the last four,
  // while the total stays 14.
  const from = (page - 1) * pageSize;
  return { items: found.slice(from, from + pageSize), total: found.length, page, pageSize };
}

/** Stands in for the public skill market. */
export async function startMockMarket(skills = MOCK_MARKET_SKILLS): Promise<MockService> {
  return startMarket(({ pathname, searchParams: query }) => {
    const find = (slug: string) => skills.find((skill) => skill.slug === slug);
    if (pathname === "/api/skills") {
      const found = skills.filter(({ name }) => name.includes(query.get("keyword") ?? ""));
      return { data: { skills: found, total: found.length } };
    }
    if (pathname === "/api/skills/top") return { data: { skills } };
    // A redirect: the client comes back for the /packages/ path, which the pattern below takes
    // apart.
    if (pathname === "/api/v1/download") return `/packages/${query.get("slug")}.zip`;
    // The slug is matched lazily so that ".zip" falls to the optional group:
    // "/packages/poster.zip" gives "poster".
    const [, folder, slug = ""] =
      /^\/(packages|api\/v1\/skills)\/(.+?)(\.zip)?$/.exec(pathname) ?? [];
    const skill = find(decodeURIComponent(slug));
    return folder === "packages" ? skill && packageOf(skill) : skill;
  });
}

/**
 * Both markets use this, so a field may be absent; the Chinese description is preferred where
 * there is one.
 */
function packageOf({ slug, name, version, ...skill }: Partial<MockMarketSkill>): Buffer {
  const description = skill.description_zh ?? skill.description ?? "";
  const head = `---\nname: ${name}\ndescription: ${description}\nversion: ${version}\n---\n`;
  return zipOf([
    { name: `${slug}/SKILL.md`, text: `${head}\n# ${name}\n\n${description}\n` },
    { name: `${slug}/资料/说明.txt`, text: "随技能附带的资料。" },
  ]);
}

/** Its calls are named by path and query. */
function startMarket(answer: (url: URL) => Answer): Promise<MockService> {
  const nameOf = ({ url = "/" }: IncomingMessage) => url;
  // The request holds only path and query; the host is there because URL needs a base.
  return startMockService(nameOf, (request, response) =>
    send(response, answer(new URL(nameOf(request), "http://localhost"))),
  );
}

function send(response: ServerResponse, answer: Answer): void {
  // The order matters: a Buffer is an object too and would otherwise be written as JSON. encodeURI
  // is needed because a header cannot carry a Chinese slug as it stands.
  if (answer === undefined) response.writeHead(404).end();
  else if (typeof answer === "string")
    response.writeHead(302, { Location: encodeURI(answer) }).end();
  else response.end(Buffer.isBuffer(answer) ? answer : JSON.stringify(answer));
}
