// How a model talks around its work. A story may begin with "以下是我的故事" and end with "希望": a line
// counts only when it speaks of the task, and speech in quotes never does.

/** A longer line is text. */
const LONGEST = 160;

/** 集团, 话筒 and 话题 are words of their own. */
const UNIT = "[章集话](?![团筒题])";
const CHAPTER = `第\\s*[\\d零一二三四五六七八九十百千两]+\\s*${UNIT}`;
const WORK =
  "(?:剧本|脚本|分镜表?|大纲|提纲|方案|文案|文章|台词|对白|故事|小说|版本|内容|设定|角色卡|小传|稿件|改写|润色)";

/** What only somebody speaks of who is at work on a text. */
const TASK = new RegExp(
  `正文|(?:[本下]|[这下]一)${UNIT}|${CHAPTER}|续写|改写|重写|润色|扩写|撰写|初稿|成稿|稿件` +
    `|(?:修改|修正|调整|优化|生成|整理|精修|打磨)[过好]?后的|完整的?${WORK}`,
);
const ANY_WORK = new RegExp(WORK);
/** "为您", "按照你的", "你提供的". */
const FOR_THEM =
  /(?:[为给帮按照据应合]|符合)[你您]|[你您](?:的(?:要求|需求|大纲|提纲|设定|想法|意见)|提供|给出)/;

const YES = "(?:嗯|OK|好的|好嘞|没问题|收到|明白了?|了解|当然可以|当然)";
const AGREES = new RegExp(`^${YES}(?:[，,、。！!～~\\s]+${YES})*[，,。！!～~：:\\s]*`);
const AGREES_ONLY = new RegExp(`^(?!嗯|OK|明白|了解|当然(?!可以)|收到)${AGREES.source.slice(1)}$`);
const AGREES_FIRST = new RegExp(`^(${YES}(?:[，,、\\s]+${YES})*)[。！!～~]+\\s*(?=\\S)`);
const BEGINS =
  /^(?:以下|下面|接下来|这[是里]|根据|按照?|依照|遵照|基于|结合|应[你您]|已[根按为]|我(?:已|来|将|会|这就|马上|[为给帮][你您]|根据|按)|现在|马上|这就|让我|[为给][你您]|作为(?:一[名位个]|您的))/;
/** "抱歉，我不能直接写血腥的场面，以下是调整后的第七章正文：" */
const ANNOUNCES_LAST = new RegExp(
  `^.*(?:抱歉|我|[你您]).*[，,](?:以下|下面)[是为][^，,]{0,20}(?:正文|稿件|改写|润色|${CHAPTER})[^，,]{0,10}[：:]$`,
);
const ANNOUNCES = /[：:]$|如下|(?:以下|下面)[是为]/;
const ANNOUNCES_ONLY = new RegExp(`^(?:以下|下面|这)[是为]${WORK}[：:]$`);
/** "润色后的正文：" or "改写结果". */
const LABEL = new RegExp(
  `^(?:(?:修改|润色|改写|修正|优化)后(?:的(?:正文|文本|版本|内容))?|(?:${CHAPTER}(?:《[^》]*》)?的?)?正文` +
    "|(?:台词|对白)?改写(?:结果)?|润色[稿结]果?|(?:润色|修改|优化|改写)版本?|修正稿)(?:开始|结束|如下)?[：:]?$",
);
/** "已按要求处理如下：", "改写如下：" or "稿件如下：". */
const DONE = new RegExp(
  "^(?:(?:我?已(?:经)?)?(?:按照?(?:[你您]的)?要求)?(?:处理|修改|调整|优化|改写|重写|润色)" +
    `|${WORK})如下[：:]$`,
);
const IS_GLAD = /^很(?:高兴|荣幸|乐意)能?[为给帮][你您](?:创作|撰写|续写|服务)[。！!～~]*$/;
const GOES_ON =
  /^(?:我?(?:来|会|将|这就)?(?:继续|接着)(?:往下)?(?:写|输出|上文)?|[接续]上文)[：:。！…]*$/;
const IN_ENGLISH = /^(?:sure|certainly|of course|here (?:is|are)|here['’]s)\b[ -~’]*[!.:]$/i;

function opens(sentence: string): boolean {
  const agreement = AGREES.exec(sentence)?.[0] ?? "";
  const said = sentence.slice(agreement.length);
  if (GOES_ON.test(said) && (agreement || /上文|[：:]$/.test(said))) return true;
  if (AGREES_ONLY.test(sentence) || ANNOUNCES_ONLY.test(said) || IN_ENGLISH.test(said)) return true;
  if (IS_GLAD.test(said) || ANNOUNCES_LAST.test(said)) return true;
  if (agreement && DONE.test(said)) return true;
  const isGoingOn = /[：:]./.test(said) && !/[：:]$/.test(said);
  if (isGoingOn || !BEGINS.test(said)) return false;
  const signs = [agreement !== "", FOR_THEM.test(said), ANNOUNCES.test(said)].filter(Boolean);
  return signs.length >= (TASK.test(said) ? 1 : ANY_WORK.test(said) ? 2 : 3);
}

const END_MARK = new RegExp(
  `^(?:(?:[本全]${UNIT}|全文|正文|${CHAPTER})[\\s·]*(?:已?完结?|结束|终)|完|(?:未完)?待续)[。.…！!]*$`,
);
/** "注：价格可能调整" is an article's own. */
const REMARK = new RegExp(
  `^(?:备?注|说明|提示|PS|P\\.S\\.)[：:].*(?:正文|字数|本${UNIT}|[你您]的[要需]求|告诉我)`,
  "i",
);
const TO_CHECK = /(?:请|建议|务必)[^，。]{0,4}发布前/;
const SUMS_UP = new RegExp(
  `^以上(?:就)?[是为](?:.*(?:${TASK.source}|如需|如果|告诉我|可?直接(?:发布|使用))|(?:本次|全部|所有|的)*${WORK}[。！!]*$)`,
);
const OFFERS =
  /^(?:如[需有果]|若|需要(?:我|继续写)|是否|要不要|有任何|欢迎|请|随时|接下来|期待[你您]|我(?:可以|将|会)(?:继续)?[为给帮][你您]|我可以继续)/;
const CHANGES = new RegExp(
  "调整|修改|改动|续写|继续[^。]{0,4}(?:写(?!信)|创作)|补充|细化|优化|润色|扩写|反馈|意见|要求|版本|一版|备选|分镜|提示词" +
    `|下一?[章集话]|写${CHAPTER}`,
);
const TO_EACH_OTHER =
  /告诉我|告知|随时|[跟和]我说|说一声|提出|指出|欢迎|需要.*我|需要继续写|^请问需要|要不要.*我|是否.*我|期待[你您]|我(?:可以|将|会|来|再|能)/;
const WISHES =
  /^希望.*(?:(?:符合|满足|达到|贴合).*[你您]|对您.*帮助|帮[到助]您|[你您]会?(?:喜欢|满意)(?:这一?[章集话版稿个](?:版本|故事)?|本[章集话])?[。！!～~]*$)/;

const ENDS_IN_ENGLISH =
  /^(?:let me know if|feel free to|would you like me to|(?:i )?hope this (?:helps|works))\b[ -~’]*$/i;

/** Alone it may end an article, too. */
const WISHES_HELP = /^希望.{0,8}(?:对你有所?帮助|能?帮[到助]你)[。！!～~]*$/;

const ASKS =
  /^[你您](?:觉得|认为|看)这一?[章集话版稿].*(?:怎么样|如何|满意|可以吗?)[？?]$|[你您]看看?是否(?:需要调整|需要修改|符合要求)[？?]$/;

/** "本章共2486字，重点写了父子重逢。" */
const MEASURES_FIRST = new RegExp(
  `^[本这]${UNIT}(?:正文|字数)?(?:共计?|约)+\\s*\\d[\\d,]*\\s*字[，,]`,
);

/** An article or a live stream speaks to its readers at its end. */
const TO_READERS = /评论|留言|弹幕|私信|关注|收藏|点赞|转发|下单|链接/;

function closes(sentence: string): boolean {
  if (TO_READERS.test(sentence)) return false;
  const offers = [OFFERS, CHANGES, TO_EACH_OTHER].every((sign) => sign.test(sentence));
  return (
    offers ||
    [END_MARK, REMARK, TO_CHECK, SUMS_UP, WISHES, ENDS_IN_ENGLISH, ASKS, MEASURES_FIRST].some(
      (sign) => sign.test(sentence),
    )
  );
}

const COUNT =
  "(?:(?:以上(?:内容)?|(?:全文|正文|全[章集]|本[章集话文])(?:完[，,])?|总|共计?|合计|约|大约|字数|统计)[：:】\\s]*)*" +
  "\\d[\\d,，.]*\\s*[余多]?\\s*个?(?:字|汉字|字符)(?:左右|上下)?(?:[，,](?:不[含计]|符合).{1,12})?";
const LENGTH =
  "(?:全片|本[集话片]|视频|预[计估]|总)+(?:时长|时间)[：:约为共\\s]*\\d[\\d.]*\\s*(?:分钟?|秒|s).{0,20}";
const MEASURES = new RegExp(
  `^(?:${COUNT}|(?:[本全][章集话文]|正文|总)?字数(?:统计)?[：:].{0,6}\\d[\\d,]*|${LENGTH})[。.]?$`,
  "i",
);

/** At the end of a line that is text itself: "……走了。（全文约2512字）". */
export const MEASURE_BEHIND = new RegExp(`[（(【](?:${COUNT}|本${UNIT}完)[。.]?[）)】]$`);

/** What a line says without the marks around it. A quote stays: it is somebody's speech. */
export function bareLine(line: string): string {
  if (line.length > 2 * LONGEST) return line;
  return line
    .replace(/^(?:[#*_~<>/（(【[\-—=·\s]|\p{Extended_Pictographic}\uFE0F?)+/u, "")
    .replace(/(?:[#*_~>）)】\]\-—=·\s]|\p{Extended_Pictographic}\uFE0F?)+$/u, "")
    .replace(/[*_】]+(?=[：:])/, "");
}

function isTalk(line: string, says: (sentence: string) => boolean): boolean {
  const text = bareLine(line);
  // Only marks: a rule between the text and what is said about it.
  if (!text) return /^\s*[-*_—=]{3,}\s*$/.test(line);
  if (text.length > LONGEST) return false;
  const isMarked = text !== line.trim() || /(?:[：:]|开始|结束|如下)$/.test(text);
  if ((isMarked && LABEL.test(text)) || MEASURES.test(text)) return true;
  // "好的！以下是文案：" is one sentence.
  const sentences = text
    .replace(AGREES_FIRST, "$1，")
    .split(/(?<=[。！!？?])\s*/)
    .filter(Boolean);
  const isSaid = (sentence: string) =>
    says(sentence) ||
    TASK.test(sentence) ||
    WISHES_HELP.test(sentence) ||
    MEASURES.test(sentence) ||
    AGREES.exec(sentence)?.[0] === sentence;
  return sentences.some(says) && sentences.every(isSaid);
}

export const isGreeting = (line: string) => isTalk(line, opens);

/** The text behind a greeting on the same line: "以下是改写：老周：灯。" */
export function behindGreeting(line: string): string | undefined {
  const [greeting = ""] = /^[^：:]*[：:]\**(?=\s*\S)/.exec(line.slice(0, LONGEST)) ?? [];
  return greeting && isGreeting(greeting) ? line.slice(greeting.length).trimStart() : undefined;
}

export const isClosing = (line: string) => isTalk(line, closes);

const CHANGE = "(?:修改|改动|润色|改写|调整|优化|修订)";
const NOTES = new RegExp(
  `^(?:(?:(?:本次|主要)?${CHANGE}(?:说明|要点|之处|思路|理由|点)|(?:创作|写作)说明)\\**(?:$|[：:])|主要${CHANGE}[：:]?$)`,
);

/** Begins what the model tells of its changes: "**修改说明：**" or "**改动说明**：删了一句". */
export const headsNotes = (line: string) => NOTES.test(bareLine(line));
