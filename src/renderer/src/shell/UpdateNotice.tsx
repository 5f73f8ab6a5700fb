import { ArrowUpRight, X } from "lucide-react";
import { useEffect, useState } from "react";
import { BRAND } from "../../../shared/brand.ts";
import type { UpdateInfo } from "../../../shared/types/catalog.ts";
import { api } from "../api/bridge.ts";
import { openOutside } from "../studio/openOutside.ts";
import { localDate } from "../text/format.ts";
import { Button } from "../widgets/Button.tsx";
import { IconButton } from "../widgets/IconButton.tsx";
import { Modal } from "../widgets/Modal.tsx";
import styles from "./UpdateNotice.module.css";

const CHECK_DELAY_MS = 2000;
const NO_NOTES = "本次更新带来界面全面重构与原生窗口体验，建议更新到最新版本。";

/** Holds until the UI starts again. */
let updateNoticeDismissed = false;

function openDownload({ downloadUrl }: UpdateInfo): void {
  if (downloadUrl) openOutside(downloadUrl);
}

export function UpdateNotice() {
  const [info, setInfo] = useState<UpdateInfo | null>(null);
  const [closed, setClosed] = useState(updateNoticeDismissed);
  const [showNotes, setShowNotes] = useState(false);

  useEffect(() => {
    if (updateNoticeDismissed) return;
    const timer = setTimeout(async () => {
      const answer = await api.updates.check().catch(() => null);
      if (answer?.available) setInfo(answer);
    }, CHECK_DELAY_MS);
    return () => clearTimeout(timer);
  }, []);

  if (!info || closed) return null;

  function dismiss() {
    updateNoticeDismissed = true;
    setClosed(true);
  }

  return (
    <div className={styles.strip}>
      <p className={styles.news} role="status">
        <span className={styles.dot} />
        发现新版本 <b>v{info.latestVersion}</b>
        <small>（当前 v{BRAND.version}）</small>
      </p>
      <button
        type="button"
        className={styles.open}
        onClick={() => {
          setShowNotes(true);
          openDownload(info);
        }}
      >
        查看更新 <ArrowUpRight size={14} />
      </button>
      <IconButton
        className={styles.close}
        size="sm"
        icon={<X />}
        label="关闭升级提示"
        onClick={dismiss}
      />
      <Modal
        open={showNotes}
        onClose={() => setShowNotes(false)}
        width="narrow"
        title={`发现新版本 v${info.latestVersion}`}
        footer={
          <>
            <Button onClick={dismiss}>本次不再提示</Button>
            <Button
              variant="primary"
              endIcon={<ArrowUpRight />}
              onClick={() => {
                openDownload(info);
                setShowNotes(false);
              }}
            >
              前往下载
            </Button>
          </>
        }
      >
        <p className={styles.faint}>
          当前版本 v{BRAND.version}
          {info.publishedAt && ` · 发布于 ${localDate(info.publishedAt)}`}
        </p>
        <hr className={styles.rule} />
        <p className={styles.notes}>{info.notes?.trim() || NO_NOTES}</p>
        {!info.downloadUrl && (
          <p className={styles.faint}>下载地址尚未配置，请稍后重试或前往官网获取安装包。</p>
        )}
      </Modal>
    </div>
  );
}
