import { Archive, Copy, FolderOpen, HardDrive, RefreshCw } from "lucide-react";
import { useCallback, useEffect, useState } from "react";
import { BRAND } from "../../../../../shared/brand.ts";
import { messageOf } from "../../../../../shared/messageOf.ts";
import type { AppInfo } from "../../../../../shared/types/app.ts";
import type { AppSettings } from "../../../../../shared/types/settings.ts";
import { api } from "../../../api/bridge.ts";
import { go } from "../../../shell/router.ts";
import { useSettings } from "../../../stores/settings/settings.ts";
import { copyAndTell } from "../../../stores/ui/copyAndTell.ts";
import { useToast } from "../../../stores/ui/ui.ts";
import { Button } from "../../../widgets/Button.tsx";
import { CodeLine } from "../../../widgets/CodeLine.tsx";
import { FactList } from "../../../widgets/FactList.tsx";
import { FormActions } from "../../../widgets/Form.tsx";
import { Note } from "../../../widgets/Note.tsx";
import { Notice } from "../../../widgets/Notice.tsx";
import { Section } from "../../../widgets/Section.tsx";
import { SideColumn } from "../../../widgets/SideColumn.tsx";
import { TitledCard } from "../../../widgets/TitledCard.tsx";
import { FocusedPart } from "../FocusedPart.tsx";
import type { FocusRequest } from "../useFocusRequest.ts";
import { ExtensionCard } from "./ExtensionCard.tsx";
import { SettingsAboutSection } from "./SettingsAboutSection.tsx";
import styles from "./SettingsDataSection.module.css";

const NEXT_VERSION = "v1.1";

const BACKUP_NOTES = [
  ["一键备份", "：退出应用后，把上面整个「数据目录」复制到安全位置即可；恢复时反向覆盖回去。"],
  [
    "包含内容",
    "：settings.json（供应商密钥 / 主题 / 生成偏好）、projects / sessions、doubao.json（豆包配置，Cookie 已加密）、doubao-tasks.json。",
  ],
  ["不含内容", "：已安装技能本体（在技能目录）、豆包网页里的作品、网关侧账号数据。"],
  [
    "换机提示",
    "：系统密钥库里的密钥与本机用户绑定，把数据目录拷到新机器后，豆包 Cookie 需要重新粘贴；模型 API Key 建议重新填写。",
  ],
] as const;

export function SettingsDataSection({
  settings,
  focus,
}: {
  settings: AppSettings;
  focus: FocusRequest;
}) {
  const toast = useToast();
  const pickSkillsDir = useSettings((state) => state.pickSkillsDir);
  const { info, error, isReading, read } = useAppInfo();
  const dataDir = info?.userDataDir ?? "";
  const { skillsDir } = settings;

  function copyPath(path: string, tip: string) {
    if (path) void copyAndTell(path, tip, "复制失败，请手动选中文本复制");
    else toast("没有可复制的内容", "info");
  }
  const copyDataDir = () => copyPath(dataDir, "数据目录路径已复制");

  async function changeSkillsDir() {
    try {
      if (await pickSkillsDir()) toast("技能目录已更新", "success");
    } catch (failure) {
      toast(`${messageOf(failure)}。也可以不换目录，把技能直接放进 ${skillsDir}`, "error");
    }
  }

  return (
    <SideColumn side={<SettingsAboutSection />}>
      <Section
        title="数据管理"
        desc="数据目录 · 备份 · 技能目录 · 清空与导出 · 关于砚羽"
        action={
          <Button icon={<RefreshCw />} disabled={isReading} onClick={() => void read()}>
            刷新
          </Button>
        }
      >
        <TitledCard icon={<HardDrive aria-hidden />} title="数据目录">
          <CodeLine
            title={dataDir}
            text={isReading ? "读取中…" : dataDir || "（浏览器预览模式无本地目录）"}
          />
          <FormActions>
            <Button size="sm" icon={<Copy />} disabled={!dataDir} onClick={copyDataDir}>
              复制路径
            </Button>
            <Button size="sm" disabled={isReading} onClick={() => void read()}>
              重新读取
            </Button>
          </FormActions>
          <Note>
            当前版本未开放「在文件管理器中打开」能力（主进程只提供选择目录）。请复制上面的路径，粘贴到资源管理器地址栏或
            Finder「前往 → 前往文件夹」打开。
          </Note>
          {error && <Notice tone="danger">{error}</Notice>}
          <FactList
            facts={[
              ["应用版本", `v${info?.version || BRAND.version}`],
              ["桌面外壳", info?.shellVersion || "—"],
              [
                "Node.js / Chromium",
                `${info?.runtimeVersion || "—"} / ${info?.engineVersion || "—"}`,
              ],
              ["平台", info?.platform || "—"],
            ]}
          />
        </TitledCard>
        <TitledCard icon={<Archive aria-hidden />} title="备份与恢复">
          <ul className={styles.notes}>
            {BACKUP_NOTES.map(([head, text]) => (
              <li key={head}>
                <b>{head}</b>
                {text}
              </li>
            ))}
          </ul>
          <FormActions>
            <Button size="sm" icon={<Copy />} disabled={!dataDir} onClick={copyDataDir}>
              复制备份路径
            </Button>
          </FormActions>
        </TitledCard>
        <TitledCard icon={<FolderOpen aria-hidden />} title="技能目录">
          <CodeLine title={skillsDir} text={skillsDir || "（未设置）"} />
          <FormActions>
            <Button size="sm" onClick={() => void changeSkillsDir()}>
              更换目录
            </Button>
            <Button
              size="sm"
              icon={<Copy />}
              onClick={() => copyPath(skillsDir, "技能目录路径已复制")}
            >
              复制路径
            </Button>
            <Button size="sm" variant="quiet" onClick={go.market}>
              技能市场
            </Button>
          </FormActions>
          <Note>
            Agent 从此目录扫描 SKILL.md 并热加载；市场安装的技能默认落在该目录下的命名空间文件夹中。
          </Note>
        </TitledCard>
        <FocusedPart focus={focus}>
          <ExtensionCard settings={settings} />
        </FocusedPart>
        <TitledCard
          title="导出与清空（预留）"
          desc={`${NEXT_VERSION} 先提供备份路径与说明；导出打包与清空缓存将在后续版本开放，避免误操作造成作品丢失。`}
        >
          <FormActions>
            <Button missing={`${NEXT_VERSION} 提供`}>导出全部作品（ZIP）</Button>
            <Button variant="quiet-danger" missing={`${NEXT_VERSION} 提供`}>
              清空本地缓存
            </Button>
          </FormActions>
          <Note>
            删除类操作在开放时会二次确认并先生成备份；当前版本不提供任何不可撤销的清空入口。
          </Note>
        </TitledCard>
      </Section>
    </SideColumn>
  );
}

/** What the core tells of itself; what it told before stays when it can't be asked again. */
function useAppInfo() {
  const [info, setInfo] = useState<AppInfo | null>(null);
  const [error, setError] = useState<string | null>(null);
  const [isReading, setIsReading] = useState(true);
  const read = useCallback(async () => {
    setError(null);
    try {
      setInfo(await api.app.info());
    } catch (failure) {
      setError(messageOf(failure, "读取应用信息失败"));
    }
    setIsReading(false);
  }, []);
  useEffect(() => void read(), [read]);
  return { info, error, isReading, read };
}
