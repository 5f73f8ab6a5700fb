import { useEffect, useState } from "react";
import { api } from "../../api/bridge.ts";
import { go } from "../../shell/router.ts";
import { TitledCard } from "../../widgets/TitledCard.tsx";
import styles from "./UsageCard.module.css";

const STATISTICS: { label: string; list: () => Promise<unknown[]>; open: () => void }[] = [
  { label: "作品", list: () => api.projects.list(), open: go.projects },
  { label: "会话", list: () => api.sessions.briefs(), open: () => go.chat() },
  { label: "本机技能", list: () => api.skills.listLocal(), open: go.market },
  { label: "视频任务", list: () => api.doubao.tasks(), open: go.tasks },
];

/** A list that can't be read counts as empty. */
function countAll(): Promise<number[]> {
  return Promise.all(
    STATISTICS.map(({ list }) =>
      list().then(
        ({ length }) => length,
        () => 0,
      ),
    ),
  );
}

export function UsageCard() {
  const [counts, setCounts] = useState<number[]>([]);

  useEffect(() => {
    void countAll().then(setCounts);
  }, []);

  return (
    <TitledCard title="使用统计">
      <div className={styles.tiles}>
        {STATISTICS.map(({ label, open }, place) => (
          <button key={label} type="button" onClick={open}>
            <b>{counts[place] ?? 0}</b>
            {label}
          </button>
        ))}
      </div>
    </TitledCard>
  );
}
