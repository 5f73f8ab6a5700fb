/*
 * Asks the bridge for the official site's status when the component mounts and keeps the answer in
 * that component's own state. A call that rejects becomes a status with ok false, so status is
 * null only until the first answer.
 */
import { useCallback, useEffect, useState } from "react";
import { BRAND } from "../../../../shared/brand.ts";
import { messageOf } from "../../../../shared/messageOf.ts";
import type { OfficialStatus } from "../../../../shared/types/official.ts";
import { api } from "../../api/bridge.ts";

/** Whether the official site answers: asked once, and again on `refresh`. */
export function useOfficialStatus() {
  const [status, setStatus] = useState<OfficialStatus | null>(null);
  const [loading, setLoading] = useState(true);

  const refresh = useCallback(async () => {
    setLoading(true);
    // The catch covers a rejected call, so loading is still turned off after a failure.
    setStatus(
      await api.official.status().catch((error) => ({
        ok: false,
        version: "",
        baseUrl: BRAND.siteUrl,
        checkedAt: new Date().toISOString(),
        error: messageOf(error, "官网不可达"),
      })),
    );
    setLoading(false);
  }, []);

  useEffect(() => void refresh(), [refresh]);

  return { status, loading, refresh };
}
