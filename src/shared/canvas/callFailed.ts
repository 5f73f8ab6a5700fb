/** How a reply of the canvas assistant begins that tells of a failure. */
export const CALL_FAILED = "画布助手调用失败：";
