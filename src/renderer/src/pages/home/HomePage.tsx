import {
  ArrowRight,
  BookOpen,
  ChevronRight,
  Film,
  FolderOpen,
  History,
  LayoutGrid,
  type LucideIcon,
  Megaphone,
  Music,
  Sparkles,
  Store,
  Upload,
} from "lucide-react";
import { type ReactNode, useEffect, useState } from "react";
import { create } from "zustand";
import { BRAND } from "../../../../shared/brand.ts";
import { PROJECT_KIND_META } from "../../../../shared/kinds.ts";
import { messageOf } from "../../../../shared/messageOf.ts";
import { cutText } from "../../../../shared/text.ts";
import type { ProjectBrief } from "../../../../shared/types/project.ts";
import type { SessionBrief } from "../../../../shared/types/session.ts";
import { api } from "../../api/bridge.ts";
import { openChannelSettings } from "../../pickers/ConnectChannel.tsx";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { go } from "../../shell/router.ts";
import { IDEA_LENGTH } from "../../stores/projects/premiseScript.ts";
import { saveTyped } from "../../stores/typed/saveTyped.ts";
import { useToast } from "../../stores/ui/ui.ts";
import { localDate, workSize } from "../../text/format.ts";
import { Button } from "../../widgets/Button.tsx";
import { Card } from "../../widgets/Card.tsx";
import { Chip } from "../../widgets/Chip.tsx";
import { IconTile } from "../../widgets/IconTile.tsx";
import { projectKindTone } from "../../widgets/kindTone.ts";
import { Notice } from "../../widgets/Notice.tsx";
import { PageFrame } from "../../widgets/PageFrame.tsx";
import { Row } from "../../widgets/Row.tsx";
import { TextArea } from "../../widgets/TextField.tsx";
import { Tile } from "../../widgets/Tile.tsx";
import type { Tone } from "../../widgets/tone.ts";
import styles from "./HomePage.module.css";
import { projectFromIdea } from "./newProject.ts";

const RECENT = 4;

interface Studio {
  page: "comic" | "novel" | "music" | "media";
  desc: string;
  icon: LucideIcon;
  tone: Tone;
}

const STUDIOS: Studio[] = [
  { page: "comic", desc: "剧本 → 资产 → 分镜 → 视频", icon: Film, tone: "secondary" },
  { page: "novel", desc: "大纲 · 章纲 · 逐章成稿", icon: BookOpen, tone: "primary" },
  { page: "music", desc: "歌词与配乐（规划中）", icon: Music, tone: "accent" },
  { page: "media", desc: "头条号 · 公众号 · 贴图号", icon: Megaphone, tone: "info" },
];

export default function HomePage() {
  return (
    <PageFrame className={styles.home}>
      <header className={styles.hero}>
        <p className={styles.slogan}>
          <Sparkles size={14} aria-hidden /> {BRAND.slogan}
        </p>
        <h1>
          把一个故事，
          <br />
          冲洗成一部片子。
        </h1>
        <p className={styles.lead}>
          写下或粘贴一段故事，AI 会拆好分镜、画出角色、配上旁白，陪你一步步成片。
        </p>
      </header>
      <IdeaCard />
      <section>
        <Heading title="选择创作方式">
          <Button size="sm" variant="quiet" endIcon={<ArrowRight />} onClick={go.projects}>
            全部作品
          </Button>
        </Heading>
        <div className={styles.studios}>
          {STUDIOS.map(({ page, desc, icon: Icon, tone }) => (
            <Tile
              key={page}
              className={styles.studio}
              icon={<IconTile icon={<Icon />} tone={tone} />}
              label={PAGE_LABEL[page]}
              desc={desc}
              trailing={<ArrowRight aria-hidden />}
              onClick={go[page]}
            />
          ))}
        </div>
      </section>
      <RecentColumns />
      <nav className={styles.shortcuts} aria-label="快捷入口">
        <Chip icon={<LayoutGrid />} onClick={() => go.canvas()}>
          {PAGE_LABEL.canvas}
        </Chip>
        <Chip icon={<Store />} onClick={go.market}>
          {PAGE_LABEL.market}
        </Chip>
        <Chip icon={<Sparkles />} onClick={openChannelSettings}>
          模型与 API 设置
        </Chip>
      </nav>
    </PageFrame>
  );
}

/** Outlives the page: whoever looks into the settings first finds the story again. */
const useIdea = create(() => ({ idea: "" }));
const typedIdea = saveTyped("homeIdea", useIdea, ({ idea }) => (idea ? { idea } : {}));

function IdeaCard() {
  const { idea } = useIdea();
  const [busy, setBusy] = useState(false);
  const toast = useToast();

  async function startFromIdea() {
    const trimmed = idea.trim();
    if (!trimmed) {
      toast("先写一句故事灵感，再开始创作");
      return;
    }
    setBusy(true);
    try {
      const { id } = await api.projects.create(projectFromIdea(trimmed));
      useIdea.setState({ idea: "" });
      void typedIdea.write();
      toast("已创建工作区，进入剧本创作", "success");
      go.workbench(id);
    } catch (error) {
      toast(messageOf(error, "创建失败"), "error");
    } finally {
      setBusy(false);
    }
  }

  async function chooseFolder() {
    const way = `剧本文件可以在创建作品后，到「${PAGE_LABEL.scriptWriter}」里选择`;
    try {
      const folder = await api.app.pickDirectory();
      if (!folder) return;
      toast(`已选择目录：${folder}（上传解析接口预留）。${way}`);
    } catch (error) {
      toast(`${messageOf(error, "没有打开选择目录的对话框")}。${way}`, "error");
    }
  }

  return (
    <Card className={styles.idea}>
      <TextArea
        savedBy={typedIdea}
        className={styles.ideaText}
        rows={5}
        aria-label="故事灵感"
        placeholder="从这里开始讲故事…一段童话、一章小说，或者一个你想拍成片的点子都可以"
        value={idea}
        onChange={(text) => useIdea.setState({ idea: cutText(text, IDEA_LENGTH) })}
      />
      <div className={styles.ideaNotes}>
        <span>支持小说 / 短剧 / 漫剧；创建后可继续补充设定</span>
        <span>
          {idea.length} / {IDEA_LENGTH}
        </span>
      </div>
      {idea.length >= IDEA_LENGTH - 1 && (
        <Notice className={styles.full} tone="warning">
          这里最多放 {IDEA_LENGTH.toLocaleString("zh-CN")}{" "}
          字，超出的部分没有放进来。整本剧本可以在创建后放进「
          {PAGE_LABEL.scriptWriter}」。
        </Notice>
      )}
      <div className={styles.ideaActions}>
        <Button variant="quiet" onClick={() => go.chat()}>
          先和 Agent 聊聊
        </Button>
        <Button icon={<Upload />} onClick={chooseFolder}>
          上传剧本解析
        </Button>
        <Button
          variant="primary"
          endIcon={<ArrowRight />}
          busy={busy}
          busyText="创建中…"
          onClick={startFromIdea}
        >
          生成剧本
        </Button>
      </div>
    </Card>
  );
}

function RecentColumns() {
  const briefs = useOnce<ProjectBrief[]>(() => api.projects.list());
  const sessions = useOnce<SessionBrief[]>(() => api.sessions.briefs());
  return (
    <div className={styles.columns}>
      <RecentList
        icon={<FolderOpen aria-hidden />}
        title="最近作品"
        more={{ label: "查看全部", open: go.projects }}
        none="还没有作品，从上面的「生成剧本」开始吧。"
        rows={briefs?.map((brief) => ({
          id: brief.id,
          title: brief.title,
          tone: projectKindTone(brief.kind),
          detail: `${PROJECT_KIND_META[brief.kind]?.label ?? ""} · ${workSize(brief)}`,
          open: () => go.workbench(brief.id),
        }))}
      />
      <RecentList
        icon={<History aria-hidden />}
        title="最近任务"
        more={{ label: PAGE_LABEL.tasks, open: go.tasks }}
        none={`暂无会话任务，去「${PAGE_LABEL.chat}」让 Agent 帮你开工。`}
        rows={sessions?.map(({ id, title, messageCount, updatedAt }) => ({
          id,
          title,
          tone: "primary",
          detail: `${messageCount} 条消息 · ${localDate(updatedAt)}`,
          open: () => go.chat(id),
        }))}
      />
    </div>
  );
}

/** A list fetched when the page is shown; one that fails is empty. */
function useOnce<T extends unknown[]>(fetch: () => Promise<T>): T | undefined {
  const [list, setList] = useState<T>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: once is the point
  useEffect(() => {
    fetch().then(setList, () => setList([] as unknown[] as T));
  }, []);
  return list;
}

interface RecentRow {
  id: string;
  title: string;
  detail: string;
  tone: Tone;
  open: () => void;
}

function RecentList({
  icon,
  title,
  more,
  none,
  rows,
}: {
  icon: ReactNode;
  title: string;
  more: { label: string; open: () => void };
  /** Stands in place of the rows when there are none. */
  none: string;
  /** Undefined until they are known. */
  rows: RecentRow[] | undefined;
}) {
  return (
    <section>
      <Heading icon={icon} title={title}>
        <Button size="sm" variant="quiet" onClick={more.open}>
          {more.label}
        </Button>
      </Heading>
      {!rows && <div className={styles.awaited} />}
      {rows?.length === 0 && <p className={styles.none}>{none}</p>}
      {rows?.slice(0, RECENT).map((row) => (
        <Row
          key={row.id}
          className={styles.row}
          icon={<span className={styles.bar} data-tone={row.tone} />}
          title={row.title}
          detail={row.detail}
          tooltip={row.title}
          trailing={<ChevronRight className={styles.arrow} aria-hidden />}
          onPress={row.open}
        />
      ))}
    </section>
  );
}

function Heading({
  icon,
  title,
  children,
}: {
  icon?: ReactNode;
  title: string;
  children: ReactNode;
}) {
  return (
    <div className={styles.heading}>
      {icon}
      <h2>{title}</h2>
      {children}
    </div>
  );
}
