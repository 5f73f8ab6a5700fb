export const SELF_CHECK_MISSING = "砚羽的自检还没有实现。";

export function selfCheckRequested(): boolean {
  return process.env.TM_SMOKE === "1";
}
