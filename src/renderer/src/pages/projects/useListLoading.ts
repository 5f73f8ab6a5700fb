import { useEffect, useState } from "react";
import { useProjects } from "../../stores/projects.ts";

const QUICK_MS = 200;

/**
 * Whether the list's place is taken by its loading state. The list reloads after every run: one that
 * is there already doesn't flicker for a load that is over at once.
 */
export function useListLoading(): boolean {
  const loading = useProjects((state) => state.briefsLoading);
  const isEmpty = useProjects((state) => state.briefs.length === 0);
  const [isSlow, setIsSlow] = useState(false);

  useEffect(() => {
    if (!loading) return;
    const timer = setTimeout(() => setIsSlow(true), QUICK_MS);
    return () => {
      clearTimeout(timer);
      setIsSlow(false);
    };
  }, [loading]);

  return loading && (isEmpty || isSlow);
}
