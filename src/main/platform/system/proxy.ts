import { hostname, networkInterfaces } from "node:os";

/** `fetch` itself knows nothing of the proxies that the environment names. */
export async function followProxies(env: NodeJS.ProcessEnv): Promise<void> {
  const httpProxy = withScheme(env.http_proxy || env.HTTP_PROXY);
  const httpsProxy = withScheme(env.https_proxy || env.HTTPS_PROXY);
  if (!httpProxy && !httpsProxy) return;
  const { Agent, EnvHttpProxyAgent, setGlobalDispatcher } = await import("undici");
  const noProxy = env.no_proxy || env.NO_PROXY || "";
  const direct = new Agent();
  try {
    // Many proxies tunnel to the https port only.
    const proxied = new EnvHttpProxyAgent({ httpProxy, httpsProxy, noProxy, proxyTunnel: false });
    setGlobalDispatcher(
      proxied.compose((dispatch) => (options, handler) => {
        const { hostname: host } = new URL(String(options.origin));
        return isThisMachine(host) ? direct.dispatch(options, handler) : dispatch(options, handler);
      }),
    );
  } catch {
    // The error may quote the address, and that may hold a password.
    console.error("环境变量 HTTPS_PROXY 或 HTTP_PROXY 不是有效的代理地址，已忽略。");
  }
}

/** Many write the host and the port alone. */
function withScheme(address = ""): string {
  return !address || address.includes("://") ? address : `http://${address}`;
}

/** Takes a host as `URL` writes it. */
export function isThisMachine(host: string): boolean {
  const name = host.replace(/^\[|\]$|\.$/g, "").toLowerCase();
  if (name === "localhost" || name.endsWith(".localhost")) return true;
  if (/^(127\.[\d.]+|0\.0\.0\.0|::1?|::ffff:7f.*)$/.test(name)) return true;
  const own = hostname().toLowerCase();
  if ([own, `${own}.local`, own.replace(/\.local$/, "")].includes(name)) return true;
  return Object.values(networkInterfaces()).some((addresses) =>
    addresses?.some(({ address }) => address === name),
  );
}
