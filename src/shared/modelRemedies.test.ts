import { expect, test } from "vitest";
import { remedyFor } from "./modelRemedies.ts";

test.each([
  ["尚未配置可用的模型供应商：请到「账号」页登录砚羽网关后再试。", "去接入"],
  ["砚羽网关尚未绑定密钥：请到「账号」页登录并绑定 API 密钥后再使用创作功能。", "去接入"],
  ["供应商「甲」还没有填写 API Key，请到「设置」中完善。", "去填写密钥"],
  ["供应商「甲」没有可用模型，请在设置中添加模型名。", "去检查模型名"],
  [
    "文字太长，请缩短文字，或到「设置」调低 maxTokens，给文字留出地方。（8192）",
    "去调低 maxTokens",
  ],
  ["maxTokens 超过了这个模型的上限，请到「设置」调低 maxTokens。", "去调低 maxTokens"],
  ["没有写完一个操作；可到「设置」调高 maxTokens 后重试。", "去调高 maxTokens"],
  ["服务器拒绝连接，请检查「API 地址」。", "去检查地址"],
  ["请求无法完成，请检查密钥和「API 地址」的格式。", "去检查密钥"],
  ["服务器的安全证书无效，连接已中止。", undefined],
])("%s, as chats have it, leads to %s", (message, button) => {
  expect(remedyFor(message)?.button).toBe(button);
});
