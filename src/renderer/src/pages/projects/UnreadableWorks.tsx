import { Copy } from "lucide-react";
import { useEffect, useState } from "react";
import type { UnreadableWork } from "../../../../shared/types/project.ts";
import { api } from "../../api/bridge.ts";
import { useProjects } from "../../stores/projects/projects.ts";
import { copyAndTell } from "../../stores/ui/copyAndTell.ts";
import { Button } from "../../widgets/Button.tsx";
import { Notice } from "../../widgets/Notice.tsx";
import styles from "./ProjectsPage.module.css";

/** What lies in the works' folder and can't be shown: nobody has to wonder where a work went. */
export function UnreadableWorks() {
  const briefs = useProjects((state) => state.briefs);
  const [works, setWorks] = useState<UnreadableWork[]>([]);

  // Read with the list: each reading of it is a new one.
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useEffect(() => {
    api.projects.unreadable().then(setWorks, () => {});
  }, [briefs]);

  return works.map(({ folder, fileName, title, isHeld }) => (
    <Notice
      key={fileName}
      tone="warning"
      className={styles.unreadable}
      title={title ? `《${title}》打不开` : `${fileName} 打不开`}
      action={
        <Button
          size="sm"
          icon={<Copy />}
          onClick={() => void copyAndTell(folder, "文件夹路径已复制")}
        >
          复制文件夹路径
        </Button>
      }
    >
      {isHeld
        ? `${fileName} 正被另一个程序占用，或没有读取权限。请关闭那个程序，再刷新作品列表。`
        : `${fileName} 还没有同步完，或已损坏。请过一分钟再刷新作品列表；还是打不开的话，可以用备份替换它。`}
    </Notice>
  ));
}
