import { api } from "../../api/bridge.ts";
import { useLoaded } from "../../widgets/useLoaded.ts";

/** In place of the words that a secret is stored. */
export function endsWithRun(secret: string): string {
  return `系统没有可用的密钥库，${secret}只保留到退出砚羽`;
}

const askCore = () =>
  api.app.info().then(
    ({ keepsSecrets }) => keepsSecrets,
    () => true,
  );

/** Whether keys and logins outlive this run; taken for granted until the core says otherwise. */
export function useKeepsSecrets(): boolean {
  return useLoaded(askCore) ?? true;
}
