/** Why nothing can be changed in a project that was removed meanwhile. */
export const PROJECT_MISSING = "作品不存在或已被删除";
