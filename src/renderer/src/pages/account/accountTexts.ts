const amounts = new Intl.NumberFormat("zh-CN", {
  minimumFractionDigits: 2,
  maximumFractionDigits: 2,
});

export function money(value: number): string {
  return amounts.format(value);
}

/** The gateway's role numbers. */
export function roleText(role: number): string {
  if (role >= 100) return "超级管理员";
  return role >= 10 ? "管理员" : "普通用户";
}
