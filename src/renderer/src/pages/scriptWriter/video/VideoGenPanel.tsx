import { Clapperboard } from "lucide-react";
import { type ReactNode, useState } from "react";
import type { Project, Shot } from "../../../../../shared/types/project.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { Note } from "../../../widgets/Note.tsx";
import { Tabs } from "../../../widgets/Tabs.tsx";
import { TitledCard } from "../../../widgets/TitledCard.tsx";
import { DoubaoChannel } from "./DoubaoChannel.tsx";
import { GatewayChannel } from "./GatewayChannel.tsx";
import { useVideoPrompt } from "./useVideoPrompt.ts";
import { composeDoubaoPrompt } from "./videoPrompt.ts";

type Channel = "doubao" | "gateway";

const CHANNELS = [
  { id: "doubao", name: "豆包免费通道", mark: "免费", tone: "success" },
  { id: "gateway", name: "视频 API 通道", mark: "网关", tone: "primary" },
] as const;

export type LinkedShot = Pick<Shot, "id" | "order" | "visualPrompt" | "dialogue">;

export interface VideoGenPanelProps {
  /** Its tasks are listed, and new ones belong to it. */
  project: Project;
  shot?: LinkedShot;
  /** Writes into the linked shot; answers whether it is stored there. */
  onApplied?: (fields: Pick<Shot, "visualPrompt" | "durationSec">) => Promise<boolean>;
  /** To what the linked shot had before. */
  wayBack?: ReactNode;
}

/** Turns a shot, or a prompt alone, into a video. */
export function VideoGenPanel({ project, shot, onApplied, wayBack }: VideoGenPanelProps) {
  const [channel, setChannel] = useState<Channel>("doubao");
  const prompt = useVideoPrompt(project.id, shot?.id ?? "", composeDoubaoPrompt(shot));
  const shared = { prompt, shot };
  return (
    <TitledCard
      icon={<Clapperboard />}
      title="生成视频"
      aside={shot && <Badge tone="gold">镜头 #{shot.order}</Badge>}
    >
      <Tabs
        label="视频通道"
        value={channel}
        onChange={setChannel}
        tabs={CHANNELS.map(({ id, name, mark, tone }) => ({
          id,
          label: (
            <>
              {name}
              <Badge soft tone={tone}>
                {mark}
              </Badge>
            </>
          ),
        }))}
      />
      {/* Both stay: a look at the other channel costs no choice. */}
      <div role="tabpanel" aria-label="豆包免费通道" hidden={channel !== "doubao"}>
        <DoubaoChannel {...shared} project={project} />
      </div>
      <div role="tabpanel" aria-label="视频 API 通道" hidden={channel !== "gateway"}>
        <GatewayChannel {...shared} onApplied={onApplied} wayBack={wayBack} />
      </div>
      <Note>
        所有通道均以砚羽网关为优先；豆包免费通道仅作补充（网页接管 /
        本地桥接），稳定性取决于你的账号与桥接服务。
      </Note>
    </TitledCard>
  );
}
