import { useState } from "react";
import { messageOf } from "../../../../../shared/messageOf.ts";
import type { ProviderConfig, TestProviderResult } from "../../../../../shared/types/settings.ts";
import { api } from "../../../api/bridge.ts";

export interface ChannelTest {
  testing: boolean;
  result: TestProviderResult | null;
  run: (channel: ProviderConfig) => Promise<void>;
}

/** Asks a channel, saved or not, for a sign of life; the result stays until the next test. */
export function useChannelTest(): ChannelTest {
  const [testing, setTesting] = useState(false);
  const [result, setResult] = useState<TestProviderResult | null>(null);
  return {
    testing,
    result,
    run: async (channel) => {
      setTesting(true);
      setResult(null);
      try {
        setResult(await api.settings.testProvider(channel));
      } catch (error) {
        setResult({ ok: false, latencyMs: 0, message: messageOf(error, "测试失败") });
      }
      setTesting(false);
    },
  };
}
