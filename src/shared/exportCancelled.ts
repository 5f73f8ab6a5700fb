/** How an export fails that the creator gave up in its save dialog: nothing went wrong. */
export const EXPORT_CANCELLED = "已取消导出";
