/** How every refused login of the gateway's account reads, on the bridge too. */
export const EXPIRED_MESSAGE = "登录已过期，请重新登录";
