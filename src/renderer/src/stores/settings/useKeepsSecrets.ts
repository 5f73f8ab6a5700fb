import { api, hasDesktopBridge } from "../../api/bridge.ts";
import { useLoaded } from "../../widgets/useLoaded.ts";

/** In place of the words that a secret is stored. */
export function endsWithRun(secret: string): string {
  return hasDesktopBridge
    ? `系统没有可用的密钥库，${secret}只保留到退出砚羽`
    : `浏览器预览不保存${secret}，刷新页面后要重新填写`;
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
