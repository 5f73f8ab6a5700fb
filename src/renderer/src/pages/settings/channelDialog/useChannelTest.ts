import { useState } from "react";
import type { ProviderConfig, TestProviderResult } from "../../../../../shared/types/settings.ts";
import { testChannel } from "../testChannel.ts";

export interface ChannelTest {
  testing: boolean;
  result: TestProviderResult | null;
  run: (channel: ProviderConfig) => Promise<void>;
}

/** The result stays until the next test. Its sample is the model that was asked, not the answer. */
export function useChannelTest(): ChannelTest {
  const [testing, setTesting] = useState(false);
  const [result, setResult] = useState<TestProviderResult | null>(null);
  return {
    testing,
    result,
    run: async (channel) => {
      setTesting(true);
      setResult(null);
      const result = await testChannel(channel);
      setResult({ ...result, modelSample: channel.models[0] });
      setTesting(false);
    },
  };
}
