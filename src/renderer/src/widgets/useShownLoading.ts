import { useEffect, useState } from "react";

const QUICK_MS = 200;

/**
 * Whether a list gives its place to its loading state. One that is there already doesn't flicker for
 * a load that is over at once.
 */
export function useShownLoading(loading: boolean, isEmpty: boolean): boolean {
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
