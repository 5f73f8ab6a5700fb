import { Badge } from "../widgets/Badge.tsx";
import { Button } from "../widgets/Button.tsx";
import { Card } from "../widgets/Card.tsx";
import { ProgressBar } from "../widgets/ProgressBar.tsx";
import { Row } from "../widgets/Row.tsx";
import { TextField } from "../widgets/TextField.tsx";
import { Tile } from "../widgets/Tile.tsx";
import type { Tone } from "../widgets/tone.ts";
import styles from "./SamplePage.module.css";

const CHAPTERS: [title: string, status: string, tone: Tone][] = [
  ["1 守灯人", "已定稿", "success"],
  ["2 潮信", "已评审", "success"],
  ["3 沉船名册", "已成稿", "primary"],
  ["4 无名的乘客", "章纲", "neutral"],
  ["5 退潮之前", "构思", "neutral"],
];

/** The widgets together, as dense as a real page. */
export function SamplePage() {
  return (
    <>
      <nav className={styles.list}>
        <h2>第一卷 · 雾起</h2>
        {CHAPTERS.map(([title, status, tone]) => (
          <Row
            key={title}
            title={title}
            current={title.startsWith("3")}
            trailing={<Badge tone={tone}>{status}</Badge>}
            onPress={() => {}}
          />
        ))}
      </nav>
      <article className={styles.text}>
        <h1>第三章　沉船名册</h1>
        <p className={styles.meta}>2,486 字　已成稿　刚刚保存</p>
        <p>
          雨是在后半夜停的。沈砚把灯芯拧到最低，借着那一线黄光翻开名册，纸页潮得发软，墨迹却一笔未散。
        </p>
        <p>
          第七行写着他父亲的名字。后面本该注明的去向，被人用指甲刮去了，只剩一道白痕，像海面上一闪而过的帆。
        </p>
        <p>“你不该看这个。”门外的人说。</p>
        <Card className={styles.review}>
          <b>86</b>
          {["情节推进", "人物一致", "文笔节奏"].map((name) => (
            <div key={name}>
              {name}
              <ProgressBar label={name} value={88} tone="primary" />
            </div>
          ))}
          <Button>重新评审</Button>
        </Card>
      </article>
      <aside className={styles.side}>
        <TextField value="" onChange={() => {}} placeholder="写作要求（可选）" />
        <div className={styles.tiles}>
          <Tile label="章节正文" desc="按章纲写成稿" />
          <Tile label="章节评审" desc="五维打分" />
          <Tile label="本章摘要" desc="更新连贯性" />
          <Tile label="人物卡" desc="从大纲提取" />
        </div>
        <Card className={styles.run}>
          <b>正在生成 · 章节正文</b>
          <p>撰写第 3 章，约 2500 字</p>
          <ProgressBar label="章节正文" value={62} />
          <div>
            62%
            <Button variant="quiet-danger" size="sm">
              取消
            </Button>
          </div>
        </Card>
        <Card className={styles.run}>
          <b>
            沈砚 <Badge tone="gold">主角</Badge>
          </b>
          <p>守灯人之子，寡言，右手有旧伤。</p>
        </Card>
      </aside>
    </>
  );
}
