import { Check, Clapperboard, ExternalLink, Save, ShoppingBag } from "lucide-react";
import { PointEditor } from "../../product/PointEditor.tsx";
import type { ProductProfile } from "../../product/profile.ts";
import { CLIPFORGE_URL, REFERENCE_WORKFLOW } from "../../product/references.ts";
import { useToast } from "../../stores/ui/ui.ts";
import { openOutside } from "../../studio/openOutside.ts";
import { useTimeAgo } from "../../text/useTimeAgo.ts";
import { Button } from "../../widgets/Button.tsx";
import { Card } from "../../widgets/Card.tsx";
import { Field } from "../../widgets/Field.tsx";
import { Form, FormActions, FormRow } from "../../widgets/Form.tsx";
import { Section } from "../../widgets/Section.tsx";
import { TextArea, TextField } from "../../widgets/TextField.tsx";
import { NextProduct } from "./NextProduct.tsx";
import styles from "./ProfilePanel.module.css";
import { enterModule } from "./productModules.ts";
import { changeProfile, finishProfile, typedProfile, useProfileForm } from "./profileForm.ts";

const REFERENCE_LINKS = [
  { label: "ai-promo-video-maker（宣传片参考工作流）", url: REFERENCE_WORKFLOW },
  { label: "clipforge（带货短视频参考）", url: CLIPFORGE_URL },
];

function filledCount({ name, intro, audience, referenceUrl, sellingPoints }: ProductProfile) {
  return [name, intro, audience, referenceUrl, sellingPoints[0]].filter(Boolean).length;
}

export function ProfilePanel() {
  const { profile, pointDraft } = useProfileForm();
  const toast = useToast();
  return (
    <Section
      title="产品档案"
      desc={`存一次，两个模块共用；只写在本机（${filledCount(profile)}/5 项已填）。`}
      action={
        <>
          <SaveState />
          <NextProduct />
          <Button
            icon={<Save />}
            onClick={() => {
              if (finishProfile()) toast("产品档案已保存到本机", "success");
            }}
          >
            保存档案
          </Button>
        </>
      }
    >
      <Card className={styles.card}>
        <Form>
          <FormRow>
            <Field label="产品名">
              <TextField
                value={profile.name}
                placeholder="例如：砚羽 Inkwren"
                onChange={(name) => changeProfile({ name })}
              />
            </Field>
            <Field label="目标人群">
              <TextField
                value={profile.audience}
                placeholder="例如：独立创作者 / 短剧团队 / 网文作者"
                onChange={(audience) => changeProfile({ audience })}
              />
            </Field>
          </FormRow>
          <Field
            label="一句话介绍"
            hint="宣传片方案会把它扩成钩子与主张；尽量写具体，别用「一站式赋能」。"
          >
            <TextArea
              savedBy={typedProfile}
              rows={2}
              value={profile.intro}
              placeholder="一句话说清：为谁解决什么问题、凭什么不一样。"
              onChange={(intro) => changeProfile({ intro })}
            />
          </Field>
          <Field
            label="卖点（可多条，最多 12 条）"
            hint={
              profile.sellingPoints.length === 0 &&
              "还没有卖点。带货脚本至少需要 1 条，宣传片建议 3 条。"
            }
          >
            <PointEditor
              points={profile.sellingPoints}
              onChange={(sellingPoints) => changeProfile({ sellingPoints })}
              draft={pointDraft}
              onDraft={(pointDraft) => useProfileForm.setState({ pointDraft })}
              placeholder="输入一条卖点，回车加入，例如：本地优先，不上传稿件"
              full="卖点最多 12 条，先删掉一条再加"
            />
          </Field>
          <Field label="参考链接" hint="只作为创作参考写进提示词，不会抓取网页内容。">
            <TextField
              value={profile.referenceUrl}
              placeholder="官网 / 产品页 / 参考片（https://…）"
              onChange={(referenceUrl) => changeProfile({ referenceUrl })}
            />
          </Field>
          <FormActions
            end={
              <>
                <Button icon={<Clapperboard />} onClick={() => enterModule("promo")}>
                  带入宣传片
                </Button>
                <Button icon={<ShoppingBag />} onClick={() => enterModule("selling")}>
                  带入带货
                </Button>
              </>
            }
          >
            {REFERENCE_LINKS.map(({ label, url }) => (
              <Button
                key={label}
                size="sm"
                variant="quiet"
                icon={<ExternalLink />}
                title={url}
                onClick={() => openOutside(url)}
              >
                {label}
              </Button>
            ))}
          </FormActions>
        </Form>
      </Card>
    </Section>
  );
}

function SaveState() {
  const { profile, isChanged } = useProfileForm();
  const timeAgo = useTimeAgo();
  if (isChanged) return <span className={styles.state}>有未保存修改</span>;
  if (!profile.updatedAt) return null;
  return (
    <span className={styles.state}>
      <Check aria-hidden /> 已保存 · {timeAgo(profile.updatedAt)}
    </span>
  );
}
