/*
 * Loads the market's list for the given filters and adds further pages on demand. A change of
 * filter makes a new load function, which sets off the effect and so a fresh first page. Each
 * request takes a number from a shared counter, and an answer counts only while its number is the
 * newest.
 */
import { useCallback, useEffect, useRef, useState } from "react";
import type { OfficialMarketItem } from "../../../../../shared/types/official.ts";
import { api } from "../../../api/bridge.ts";
import { marketFailure } from "../../../stores/official/site.ts";
import { type OfficialFilters, queryOf } from "./filters.ts";

const PAGE_SIZE = 12;

interface OfficialList {
  items: OfficialMarketItem[];
  total: number;
  page: number;
  loading: boolean;
  loadingMore: boolean;
  /** Why the last request failed; stays while the first page is asked for again. */
  error: string;
}

/**
 * Starts as loading, so the first render does not pass for an empty market before the effect has
 * run.
 */
const FIRST: OfficialList = {
  items: [],
  total: 0,
  page: 1,
  loading: true,
  loadingMore: false,
  error: "",
};

/** The site's market, page after page. Only the newest request may change what is shown. */
export function useOfficialList({ q, category, type, sort }: OfficialFilters) {
  const [list, setList] = useState(FIRST);
  const newest = useRef(0);

  const load = useCallback(
    async (targetPage = 1, append = false) => {
      newest.current += 1;
      const request = newest.current;
      // Drops outdated answers and clears both loading flags, since the newest request may have
      // overtaken one of the other kind.
      const take = (change: (now: OfficialList) => Partial<OfficialList>) => {
        if (request !== newest.current) return;
        setList((now) => ({ ...now, ...change(now), loading: false, loadingMore: false }));
      };
      setList((now) => ({
        ...now,
        ...(append ? { loadingMore: true, error: "" } : { loading: true }),
      }));
      try {
        const filters = queryOf({ q, category, type, sort });
        const query = { ...filters, page: targetPage, pageSize: PAGE_SIZE };
        const { items, total, page } = await api.official.marketList(query);
        // Appending to 12 items a page of 12 gives 24; a first page replaces the list.
        take((now) => ({
          items: append ? [...now.items, ...items] : items,
          total,
          page: page || targetPage,
          error: "",
        }));
      } catch (error) {
        const failure = { error: marketFailure(error) };
        // When a further page fails, the items shown so far stay; when the first page fails, the
        // list is emptied.
        take(() => (append ? failure : { ...failure, items: [], total: 0 }));
      }
    },
    [q, category, type, sort],
  );

  // The void keeps the promise from React, which expects an effect to return a cleanup function or
  // nothing.
  useEffect(() => void load(), [load]);

  return { ...list, load };
}
