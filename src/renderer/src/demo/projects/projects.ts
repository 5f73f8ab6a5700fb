import type { BridgeApi } from "../../../../shared/contract.ts";
import { applyPatch } from "../../../../shared/patch.ts";
import type { Project } from "../../../../shared/types/project.ts";
import { chapterTexts, withChapter } from "../../../../shared/work/chapterTexts.ts";
import { withPatch } from "../../../../shared/work/keptTexts.ts";
import { briefOf } from "../../../../shared/work/projectBrief.ts";
import { withEdit } from "../../../../shared/work/projectEdit.ts";
import { PROJECT_MISSING } from "../../../../shared/work/projectMissing.ts";
import { db } from "../frame/db.ts";
import { keepPicture, removePicturesOf } from "../frame/pictures.ts";
import { wait } from "../frame/time.ts";
import { changeStored } from "./changeStored.ts";
import { exportProject } from "./exportProject.ts";
import { newProject } from "./newProject.ts";

/** By address: pictures whose end isn't here yet. */
const arriving = new Map<string, string>();

export const projects: BridgeApi["projects"] = {
  async list() {
    await wait(160);
    return db.projects.map(briefOf);
  },
  unreadable: async () => [],
  async get(id) {
    await wait(140);
    return findProject(id) ?? null;
  },
  async create(init) {
    const project = newProject(init);
    db.projects = [project, ...db.projects];
    return project;
  },
  async update(id, patch, options) {
    await wait(80);
    const project = changeStored(id, (stored) => applyPatch(stored, patch));
    return options?.quiet ? null : project;
  },
  async edit(id, edited) {
    await wait(80);
    const next = withEdit(existing(id), edited);
    return next && changeStored(id, () => next);
  },
  async remove(id) {
    db.projects = db.projects.filter((project) => project.id !== id);
    removePicturesOf(id);
  },
  async updateChapter(projectId, chapterId, patch) {
    await wait(80);
    return changeStored(projectId, (project) =>
      withChapter(project, chapterId, (chapter) => withPatch(chapter, patch)),
    );
  },
  ...chapterTexts(async (id, change) => changeStored(id, change)),
  async exportProject(id, format) {
    return exportProject(existing(id), format);
  },
  async keepPicture(address, part, isLast) {
    const parts = (arriving.get(address) ?? "") + part;
    if (!isLast) return void arriving.set(address, parts);
    arriving.delete(address);
    const type = address.slice(address.lastIndexOf(".") + 1);
    keepPicture(address, `data:image/${type};base64,${parts}`);
  },
};

function findProject(id: string): Project | undefined {
  return db.projects.find((project) => project.id === id);
}

function existing(id: string): Project {
  const project = findProject(id);
  if (!project) throw new Error(PROJECT_MISSING);
  return project;
}
