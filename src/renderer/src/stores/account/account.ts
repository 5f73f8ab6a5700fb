import { create } from "zustand";
import { EXPIRED_MESSAGE } from "../../../../shared/loginExpired.ts";
import type {
  AccountResult,
  AccountState,
  ApiKeyBindResult,
  BalanceInfo,
  GatewayToken,
  GatewayTokenStatus,
  LoginResult,
  TokenCreateResult,
  TopupOptions,
  TopupResult,
} from "../../../../shared/types/account.ts";
import { api } from "../../api/bridge.ts";

export type AccountWork =
  | "login"
  | "register"
  | "logout"
  | "refresh"
  | "topup"
  | "redeem"
  | "token-create"
  | "token-delete"
  | `token-${number}`
  | "bind"
  | "clear-key";

/** What the gateway is asked for about the user; null until it has answered. */
interface UserData {
  balance: BalanceInfo | null;
  topupOptions: TopupOptions | null;
  tokens: GatewayToken[] | null;
}

const NO_USER_DATA: UserData & Pick<AccountData, "unread"> = {
  balance: null,
  topupOptions: null,
  tokens: null,
  unread: {},
};

interface AccountData extends UserData {
  /** Null until the core has answered once. */
  state: AccountState | null;
  /** Why something couldn't be read when it was last asked for; what was known of it stays. */
  unread: Partial<Record<keyof UserData, string>>;
  loading: boolean;
  /** What the gateway hasn't answered yet; `token-<id>` switches that token on or off. */
  working: readonly AccountWork[];
  /** The last failure, as a sentence for the user. */
  error: string | null;
  /** The models that the last key binding found. */
  boundModels: string[];
  /** The token just created, for a notice shown once. */
  newToken: GatewayToken | null;
}

/** No action fails: a failure becomes `error` and, where there is a result, its `message`. */
interface AccountStore extends AccountData {
  load: () => Promise<void>;
  login: (username: string, password: string, remember?: boolean) => Promise<LoginResult>;
  register: (username: string, password: string) => Promise<AccountResult>;
  /** Whether the login has ended. */
  logout: () => Promise<boolean>;
  refresh: () => Promise<void>;
  refreshBalance: () => Promise<void>;
  /** The same without a word of a failure. */
  readBalance: () => Promise<void>;
  loadTopupOptions: () => Promise<void>;
  createTopup: (amount: number, method: string) => Promise<TopupResult>;
  redeem: (code: string) => Promise<AccountResult>;
  loadTokens: () => Promise<void>;
  createToken: (name: string) => Promise<TokenCreateResult>;
  toggleToken: (id: number, status: GatewayTokenStatus) => Promise<AccountResult>;
  deleteToken: (id: number) => Promise<AccountResult>;
  bindKey: (apiKey: string) => Promise<ApiKeyBindResult>;
  clearKey: () => Promise<AccountResult>;
  /** Whether it was opened. */
  openConsole: () => Promise<boolean>;
  /** The creator has agreed to send secrets there in the clear. */
  agreeToPlain: (address: string) => Promise<void>;
  clearError: () => void;
  clearNewToken: () => void;
}

/** The core's sentence alone, without what a transport may have put in front of it. */
export function cleanError(failure: unknown, fallback: string): string {
  const message = failure instanceof Error ? failure.message : String(failure ?? "");
  return (
    message
      .replace(/^Error invoking remote method '[^']+':\s*/i, "")
      .replace(/^Error:\s*/i, "")
      .trim() || fallback
  );
}

export const useAccount = create<AccountStore>((set, get) => {
  function begin(work: AccountWork): void {
    set({ working: [...get().working, work], error: null });
  }

  /** Without a failure the one of another action stays to be read. */
  function end(work: AccountWork, failure?: string): void {
    const working = get().working.filter((other) => other !== work);
    set(failure === undefined ? { working } : { working, error: failure });
  }

  /** One action with a busy mark: `succeed` gives what a success changes in the store. */
  async function perform<R extends AccountResult>(
    work: AccountWork,
    fallback: string,
    call: () => Promise<R>,
    succeed: (result: R) => Partial<AccountData> | Promise<Partial<AccountData>> = () => ({}),
  ): Promise<R | AccountResult> {
    const keep = whileSignedIn();
    begin(work);
    try {
      const result = await call();
      if (result.ok) keep(await succeed(result));
      end(work, result.ok ? undefined : result.message);
      return result;
    } catch (failure) {
      const message = cleanError(failure, fallback);
      end(work, message);
      return { ok: false, message };
    }
  }

  /** What was asked for one sign-in says nothing about the next, nor to somebody signed out. */
  function whileSignedIn(): (data: Partial<AccountData>) => void {
    const loginAt = get().state?.loginAt;
    return (data) => {
      if (get().state?.loginAt === loginAt) set(data);
    };
  }

  let questions = 0;
  /** The newest question about each part that has been answered. */
  const answered: Partial<Record<keyof UserData, number>> = {};

  /** A failure leaves what was known, and so does an answer that comes after a newer one. */
  async function read<K extends keyof UserData>(
    part: K,
    fallback: string,
    call: () => Promise<UserData[K]>,
  ): Promise<void> {
    const keep = whileSignedIn();
    questions += 1;
    const question = questions;
    try {
      const value = await call();
      if (question < (answered[part] ?? 0)) return;
      answered[part] = question;
      keep({ [part]: value, unread: { ...get().unread, [part]: undefined } });
    } catch (failure) {
      keep({ unread: { ...get().unread, [part]: cleanError(failure, fallback) } });
    }
  }

  async function loadUserData(): Promise<void> {
    const { refreshBalance, loadTopupOptions, loadTokens } = get();
    await Promise.all([refreshBalance(), loadTopupOptions(), loadTokens()]);
  }

  return {
    state: null,
    ...NO_USER_DATA,
    loading: true,
    working: [],
    error: null,
    boundModels: [],
    newToken: null,

    load: async () => {
      set({ loading: true, error: null });
      try {
        const state = await api.account.status();
        set({ state, loading: false });
        if (state.loggedIn) await loadUserData();
      } catch (failure) {
        set({ loading: false, error: cleanError(failure, "读取账号状态失败") });
      }
    },

    login: async (username, password, remember = true) => {
      const result = await perform(
        "login",
        "登录失败，请稍后重试",
        () => api.account.login({ username, password, remember }),
        async ({ balance = null }) => ({
          ...NO_USER_DATA,
          state: await api.account.status(),
          balance,
          boundModels: [],
        }),
      );
      if (result.ok) await loadUserData();
      else if (!result.message) set({ error: "登录失败" });
      return result;
    },

    register: (username, password) =>
      perform("register", "注册失败，请稍后重试", () =>
        api.account.register({ username, password }),
      ),

    logout: async () => {
      begin("logout");
      try {
        const state = await api.account.logout();
        set({
          ...NO_USER_DATA,
          state,
          boundModels: [],
          newToken: null,
        });
        end("logout");
        return !state.loggedIn;
      } catch (failure) {
        end("logout", cleanError(failure, "退出登录失败"));
        return false;
      }
    },

    refresh: async () => {
      begin("refresh");
      try {
        const state = await api.account.refresh();
        set({ state });
        end("refresh");
        if (state.loggedIn) await loadUserData();
      } catch (failure) {
        end("refresh", cleanError(failure, "刷新账号状态失败"));
      }
    },

    refreshBalance: async () => {
      const keep = whileSignedIn();
      await get().readBalance();
      const { balance: failure } = get().unread;
      if (failure) keep({ error: failure });
    },

    readBalance: () => read("balance", "获取余额失败", () => api.account.balance()),

    loadTopupOptions: () =>
      read("topupOptions", "获取充值选项失败", () => api.account.topupOptions()),

    createTopup: async (amount, method) => {
      const result = await perform("topup", "充值失败，请稍后重试", () =>
        api.account.topupCreate({ amount, method }),
      );
      if (result.ok) void get().refreshBalance();
      return result;
    },

    redeem: async (code) => {
      const result = await perform("redeem", "兑换失败，请稍后重试", () =>
        api.account.topupRedeem({ code }),
      );
      if (result.ok) void get().refreshBalance();
      return result;
    },

    loadTokens: () => read("tokens", "获取令牌列表失败", () => api.account.tokens()),

    createToken: async (name) => {
      const result = await perform(
        "token-create",
        "创建令牌失败",
        () => api.account.tokenCreate({ name }),
        ({ token = null }) => ({ newToken: token }),
      );
      if (result.ok) void get().loadTokens();
      return result;
    },

    toggleToken: (id, status) =>
      perform(
        `token-${id}`,
        "切换令牌状态失败",
        () => api.account.tokenToggle({ id, status }),
        () => ({
          tokens: (get().tokens ?? []).map((token) =>
            token.id === id ? { ...token, status } : token,
          ),
        }),
      ),

    deleteToken: (id) =>
      perform(
        "token-delete",
        "删除令牌失败",
        () => api.account.tokenDelete({ id }),
        () => ({ tokens: (get().tokens ?? []).filter((token) => token.id !== id) }),
      ),

    bindKey: (apiKey) =>
      perform(
        "bind",
        "绑定 API Key 失败",
        () => api.account.apiKeySet({ apiKey }),
        async ({ models = [] }) => ({ state: await api.account.status(), boundModels: models }),
      ),

    clearKey: () =>
      perform(
        "clear-key",
        "清除 API Key 失败",
        () => api.account.apiKeyClear(),
        async () => ({ state: await api.account.status(), boundModels: [] }),
      ),

    openConsole: async () => {
      try {
        await api.account.openConsole();
        return true;
      } catch (failure) {
        set({ error: cleanError(failure, "打开网关控制台失败") });
        return false;
      }
    },

    agreeToPlain: (address) => api.account.agreeToPlain(address),

    clearError: () => set({ error: null }),
    clearNewToken: () => set({ newToken: null }),
  };
});

/** In how many places the gateway says that the login has ended. */
const refusals = ({ error, unread }: AccountData) =>
  [error, unread.balance].filter((failure) => failure === EXPIRED_MESSAGE).length;

// The core ends a refused login only when it checks it; until then nobody could sign in again.
useAccount.subscribe((now, before) => {
  const { loggedIn, loginAt } = now.state ?? {};
  if (refusals(now) <= refusals(before) || !loggedIn) return;
  api.account.status().then(
    (state) => {
      // The user may have signed out meanwhile, or in again.
      if (useAccount.getState().state?.loginAt !== loginAt) return;
      useAccount.setState({ state, ...(!state.loggedIn && { error: EXPIRED_MESSAGE }) });
    },
    () => {},
  );
});
