/*
 * Puts the form and card widgets together as a settings page would, with a side column next to the
 * main one. The content is fixed apart from an address, a secret and one switch held in local
 * state. Some of that state is shown in more than one place, so an edit in the form at the bottom
 * can be followed further up. Buttons carry no handlers, and the remaining controls get empty
 * ones, so nothing is tested, stored or sent.
 */
import {
  ArrowRight,
  BookOpen,
  CircleCheck,
  Info,
  Plug,
  Plus,
  Settings,
  Trash2,
} from "lucide-react";
import { useState } from "react";
import { Badge } from "../widgets/Badge.tsx";
import { Button } from "../widgets/Button.tsx";
import { Chip } from "../widgets/Chip.tsx";
import { CodeLine } from "../widgets/CodeLine.tsx";
import { EmptyCard } from "../widgets/EmptyCard.tsx";
import { ExternalLink } from "../widgets/ExternalLink.tsx";
import { FactList } from "../widgets/FactList.tsx";
import { Field } from "../widgets/Field.tsx";
import { Form, FormActions, FormRow } from "../widgets/Form.tsx";
import { IconButton } from "../widgets/IconButton.tsx";
import { IconTile } from "../widgets/IconTile.tsx";
import { ItemCard, ItemLine } from "../widgets/ItemCard.tsx";
import { Note } from "../widgets/Note.tsx";
import { Notice } from "../widgets/Notice.tsx";
import { PasswordInput } from "../widgets/PasswordInput.tsx";
import { ResultLine } from "../widgets/ResultLine.tsx";
import { Section } from "../widgets/Section.tsx";
import { SideColumn } from "../widgets/SideColumn.tsx";
import { SwitchRow } from "../widgets/SwitchRow.tsx";
import { TextField } from "../widgets/TextField.tsx";
import { TitledCard } from "../widgets/TitledCard.tsx";
import { Switch } from "../widgets/Toggle.tsx";

/** A page of forms and cards, made of the pieces that such pages share. */
export function Forms() {
  // Edited in the form at the bottom and shown by both channel cards, as their text and as the
  // title of the line. Typing there changes the two cards at once, which also shows how they deal
  // with a long address.
  const [address, setAddress] = useState("https://api.example.com/v1");
  // Only the password field reads and changes this; the lines about where keys are kept are plain
  // sample text.
  const [secret, setSecret] = useState("example-key");
  // Belongs to the preference row in the side column. The switches on the channel cards do not use
  // it: their position comes from the card's own marked value.
  const [isOn, setIsOn] = useState(true);

  // The channel card is drawn twice from [true, false], once marked and switched on, once unmarked
  // and dimmed by off. String(marked) gives the two their separate keys, "true" and "false". Since
  // the card switches and the name field have a fixed value and an empty handler, they fall back
  // to that value when used. The empty card stands below filled ones, and a good and a bad result
  // share one line, because the page shows states next to each other that would normally exclude
  // one another.
  return (
    <SideColumn
      side={
        <>
          <TitledCard icon={<Settings />} title="偏好">
            <SwitchRow label="流式输出" hint="回复逐字渲染" checked={isOn} onChange={setIsOn} />
          </TitledCard>
          <TitledCard icon={<Info />} title="版本" aside={<Badge soft>仅本机</Badge>}>
            <FactList
              facts={[
                ["桌面版本", "v1.0.0"],
                ["平台", "linux"],
              ]}
            />
            <CodeLine text="/home/linjian/.config/砚羽 Inkwren/data" />
          </TitledCard>
        </>
      }
    >
      <Notice icon={<Info />} tone="primary" title="网关优先">
        自建渠道仅作为补充。
      </Notice>
      <Notice tone="danger" action={<Button size="sm">重试</Button>}>
        读取配置失败，请重试。
      </Notice>
      <Section
        title="渠道"
        desc="密钥仅保存在本机"
        action={<Button icon={<Plus />}>接入新渠道</Button>}
      >
        {[true, false].map((marked) => (
          <ItemCard
            key={String(marked)}
            marked={marked}
            off={!marked}
            glyph={<IconTile size={38} tone="primary" icon={<BookOpen />} />}
            title="书房中转"
            badges={
              <>
                <Badge>自定义</Badge>
                <Badge soft tone="gold">
                  默认
                </Badge>
              </>
            }
            actions={
              <>
                <Switch aria-label="启用" checked={marked} onChange={() => {}} />
                <Button size="sm">配置</Button>
                <IconButton icon={<Trash2 />} label="删除" tone="danger" />
              </>
            }
          >
            <ItemLine mono title={address}>
              {address}
            </ItemLine>
            <ItemLine lead="2 个模型" mono>
              lantern-mini / lantern-large
            </ItemLine>
          </ItemCard>
        ))}
        <EmptyCard
          icon={<Plug />}
          eyebrow="还没有渠道"
          title="立即接入"
          desc="接入后即可开始大纲、正文与分镜创作。"
          action={
            <>
              创建渠道 <ArrowRight />
            </>
          }
          pressLabel="创建渠道"
          onPress={() => {}}
        />
        <Note icon={<CircleCheck />} tone="success">
          渠道密钥使用系统安全存储能力保存在本机。
        </Note>
      </Section>
      <TitledCard title="配置" desc="配置仅存本机。">
        <Form>
          <FormRow>
            <Field label="名称">
              <TextField value="书房中转" onChange={() => {}} />
            </Field>
            <Field
              label="密钥"
              aside={<ExternalLink href="https://inkwren.example">申请</ExternalLink>}
            >
              <PasswordInput value={secret} onChange={setSecret} />
            </Field>
          </FormRow>
          <Field label="地址" hint="通常以 /v1 结尾。">
            <TextField code value={address} onChange={setAddress} />
          </Field>
          <FormActions>
            <Chip size="sm">官方</Chip>
            <Button>连通性测试</Button>
            <ResultLine ok>连通 · 412ms</ResultLine>
            <ResultLine ok={false} hint="请检查密钥。">
              HTTP 401：Invalid API key
            </ResultLine>
          </FormActions>
        </Form>
      </TitledCard>
    </SideColumn>
  );
}
