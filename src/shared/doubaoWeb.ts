/** Where anyone makes videos by hand. */
export const DOUBAO_WEB = "https://www.doubao.com/chat/";
