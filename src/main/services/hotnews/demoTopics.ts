import type { HotTopic, HotTopicFeed } from "../../../shared/types/hotnews.ts";

type DemoTopic = [title: string, source: string, hot: string, tags: [string, string]];

const DEMO_TOPICS: DemoTopic[] = [
  ["AI 短剧单月上新破千部，观众到底在为什么买单", "微博", "982万", ["短剧", "AI"]],
  ["一个人一周做出一部短剧：从剧本到分镜的完整流程", "知乎", "876万", ["短剧", "工作流"]],
  ["国风漫剧出海走红，海外观众追更到凌晨", "抖音", "795万", ["漫剧", "出海"]],
  ["长篇小说改编短剧，哪些章节最值得先拍", "微信", "688万", ["小说", "改编"]],
  ["小红书笔记怎么写才不像广告：三个真实开头", "小红书", "612万", ["小红书", "写作"]],
  ["公众号长文还有人读吗？十位作者晒出后台数据", "公众号", "547万", ["公众号", "图文"]],
  ["头条文章的标题越来越长，读者却越划越快", "头条", "463万", ["标题", "写作"]],
  ["平台推荐机制调整后，新人作者的机会在哪里", "B站", "398万", ["推荐", "创作者"]],
  ["AI 配音该不该署名？配音演员谈声音的版权", "微博", "336万", ["配音", "版权"]],
  ["三十秒商品短片如何讲好一个故事", "抖音", "271万", ["带货", "宣传片"]],
  ["小城书店的宣传片刷屏，分镜脚本首次公开", "B站", "205万", ["宣传片", "分镜"]],
  ["追热点还是做长线：自媒体人的选题工具箱", "知乎", "142万", ["选题", "热点"]],
];

/** Shown while no feed brings a topic; `error` says why. */
export function demoFeed(error?: string): HotTopicFeed {
  const topics = DEMO_TOPICS.map(
    ([title, source, hot, tags], place): HotTopic => ({
      id: `demo-${place + 1}`,
      title,
      source,
      hot,
      tags: [...tags],
    }),
  );
  return {
    topics,
    sources: [{ id: "demo", name: "内置示例热榜", count: topics.length, ...(error && { error }) }],
    fetchedAt: new Date().toISOString(),
    mode: "demo",
  };
}
