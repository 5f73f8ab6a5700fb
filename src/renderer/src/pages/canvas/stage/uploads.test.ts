import { expect, test, vi } from "vitest";
import { script } from "../../../api/scriptedApi.ts";
import { sampleProject } from "../../../canvas/sampleProject.ts";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { uploadFiles, uploadToNode } from "./uploads.ts";

vi.mock("../../../api/bridge.ts", () => import("../../../api/scriptedApi.ts"));

test("an upload keeps what the creator noted on the card, and names the last file only", async () => {
  script({ "projects.get": () => sampleProject(), "projects.update": () => sampleProject() });
  await useCanvas.getState().load("p");
  const id = useCanvas.getState().createNode("image") ?? "";
  useCanvas.getState().updateNodeData(id, { note: "要逆光\n不要人" });
  uploadFiles([new File([""], "渡口.png", { type: "image/png" })]);
  uploadToNode(id, new File([""], "灯.png", { type: "image/png" }));
  const note = useCanvas.getState().nodes.find((node) => node.id === id)?.data?.note;
  expect(note).toMatch(/^要逆光\n不要人\n本地文件：灯\.png[^\n]*$/);
});
