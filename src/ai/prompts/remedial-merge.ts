import { type DropStep, type FitResult, fitToBudget, promptRoom } from "./fit-to-budget";
import { clipAtWord, ITEM_MAX_CHARS, NO_FABRICATION_RULES } from "./prompt-texts";
import { gradeWordFa, stageAgeLine, stageTeacherFa } from "./stage-phrases";

const MAX_OBJECTIVES = 2;
/** A pair to judge. */
const FEWEST_TOPICS = 2;

interface RemedialMergeTopic {
  id: string;
  title: string;
  objectives: readonly string[];
}

export interface RemedialMergeChapter {
  chapterNumber: number;
  topics: readonly RemedialMergeTopic[];
}

export interface RemedialMergeInput {
  grade: number;
  subjectName: string;
  /** All topics still to be taught, of which `chapters` may list only the next ones. */
  pendingCount: number;
  remainingSessions: number;
  chapters: readonly RemedialMergeChapter[];
}

export function fitRemedialMerge(input: RemedialMergeInput): FitResult<RemedialMergeInput> {
  const { name, topic: maxTitle, objective: maxObjective } = ITEM_MAX_CHARS;
  const short = {
    ...changeTopics(input, (topic) => ({
      ...topic,
      title: clipAtWord(topic.title, maxTitle),
      objectives: topic.objectives
        .slice(0, MAX_OBJECTIVES)
        .map((objective) => clipAtWord(objective, maxObjective)),
    })),
    subjectName: clipAtWord(input.subjectName, name),
  };
  return fitToBudget(short, buildRemedialMergePrompt, promptRoom("remedialMerge"), [
    dropLastObjectives,
    dropLastTopic,
  ]);
}

const dropLastObjectives: DropStep<RemedialMergeInput> = {
  label: "اهداف مبحث (از آخر)",
  apply(input) {
    const last = topicsOf(input)
      .filter(({ objectives }) => objectives.length)
      .at(-1);
    return last && changeTopics(input, (topic) => (topic === last ? { ...topic, objectives: [] } : topic));
  },
};

const dropLastTopic: DropStep<RemedialMergeInput> = {
  label: "آخرین مبحث پنجره",
  apply(input) {
    const { chapters } = input;
    const last = chapters.at(-1);
    if (!last || (chapters.length === 1 && last.topics.length <= FEWEST_TOPICS)) return undefined;
    const topics = last.topics.slice(0, -1);
    const others = chapters.slice(0, -1);
    return { ...input, chapters: topics.length < FEWEST_TOPICS ? others : [...others, { ...last, topics }] };
  },
};

function topicsOf({ chapters }: RemedialMergeInput): RemedialMergeTopic[] {
  return chapters.flatMap(({ topics }) => topics);
}

function changeTopics(
  input: RemedialMergeInput,
  change: (topic: RemedialMergeTopic) => RemedialMergeTopic,
): RemedialMergeInput {
  const chapters = input.chapters.map((chapter) => ({ ...chapter, topics: chapter.topics.map(change) }));
  return { ...input, chapters };
}

function buildRemedialMergePrompt(input: RemedialMergeInput): string {
  const { grade, subjectName, pendingCount, remainingSessions, chapters } = input;
  const listed = topicsOf(input).length;
  const listedOnly =
    listed < pendingCount
      ? `\n(فقط ${listed} مبحث نزدیکِ پیشِ رو در ادامه آمده، نه همه‌ی ${pendingCount} مبحث؛ فقط درباره‌ی همین‌ها قضاوت کن.)`
      : "";
  return `تو یک متخصص برنامه‌ریزی درسی برای ${stageTeacherFa(grade)} هستی.${stageAgeLine(grade)}
کلاس در درس ${subjectName} پایه ${gradeWordFa(grade)} عقب‌تر از بودجه‌بندی است:
${pendingCount} مبحث باقی‌مانده در برابر ${remainingSessions} جلسه‌ی باقی‌مانده‌ی سال.${listedOnly}

قاعده‌ی مهم:
- ${NO_FABRICATION_RULES}

مباحث باقی‌مانده (فقط در همین درس)، به تفکیک فصل:
${chapters.map(chapterText).join("\n\n")}

وظیفه‌ی تو دو بخش دارد:
الف) جفت‌هایی از مبحث‌ها را انتخاب کن که بشود در یک جلسه با هم درسشان داد. هر جفت فقط از داخل یک فصل باشد، هرگز از دو فصل. دو مبحث باید واقعاً نزدیک باشند: پیش‌نیاز مشترک، دومی بر پایه‌ی اولی، یا ابزار و مفهوم مشترک. جفت ضعیف نساز؛ هم‌فصل‌بودن کافی نیست.
ب) برای هر جفت، یک طرح درس ادغام‌شده با جزئیات کامل و عملی بنویس؛ طرح کلی و مبهم به درد معلم نمی‌خورد.

⚠️ حداکثر ۳ جفت، فقط بهترین‌ها. کیفیت مهم‌تر از تعداد است؛ پاسخ بلند نیمه‌کاره قطع می‌شود.

قالب طرح (دقیقاً همان قالب طرح درس‌های برنامه):
۱. specificObjectives: ۲ تا ۴ هدف؛ هر کدام با «دانش‌آموز بتواند...» شروع شود و رفتاری قابل مشاهده بگوید.
۲. teachingSteps: دقیقاً ۵ گام. هر گام این‌ها را دارد:
   - duration: به دقیقه؛ جمع گام‌ها دقیقاً برابر estimatedTime.
   - title: کوتاه و فعال، حداکثر ۶ کلمه.
   - description: سناریوی کامل خطاب به معلم (دوم‌شخص)، ۲ تا ۴ جمله، با دست‌کم یک عدد، شکل یا مثال مشخص برای تخته، یک پرسش مشخص از بچه‌ها داخل «» و یک فعالیت مشخص بچه‌ها. جمله‌های کلی مثل «معلم مبحث را توضیح می‌دهد» ممنوع.
   - notes: اختیاری، ۰ تا ۲ نکته‌ی مخصوص همان گام؛ type یکی از safety, planB, differentiation, praise, pause, rationale, misconception, assessment, preparation, sessionNote, background.
   ترتیب پیشنهادی گام‌ها: آماده‌سازی با مثالی ملموس از زندگی بچه‌ها، آموزش پایه‌ی مبحث اول، پیوند مبحث دوم به اول، تمرین ترکیبی، جمع‌بندی با ارزشیابی سریع.
۳. summary: یک جمله که پیوند دو مبحث را روشن کند.
۴. estimatedTime: به دقیقه، معمولاً ۹۰ (دو زنگ).

زبان: همه‌ی خروجی فقط فارسی؛ هیچ واژه‌ی چینی، انگلیسی یا بیگانه‌ی دیگر، مگر سرواژه‌ی علمی خود درس. پیش از پاسخ، همه‌ی فیلدها را برای حروف غیرفارسی بازخوانی کن.

قواعد سخت عنوان (topic طرح ادغام‌شده):
- حداکثر ۴۰ نویسه و فقط نام مفهوم مشترک، نه نام دو مبحث.
- چسباندن دو عنوان با «+»، دو عبارت «مرور ...» یا تکرار واژه‌ی «مرور» ممنوع.
- درست: «کسرهای برابر» / نادرست: «مرور کسر + مرور مقایسه‌ی کسرها»

خروجی را فقط به‌صورت آرایه‌ی JSON زیر بده — بدون توضیح، بدون بکتیک، بدون کامنت:
${ANSWER}
اگر هیچ جفت منطقی‌ای پیدا نکردی، آرایه‌ی خالی [] برگردان.`;
}

function chapterText({ chapterNumber, topics }: RemedialMergeChapter): string {
  const lines = topics.map(
    ({ id, title, objectives }) => `  - [${id}] ${title} (اهداف: ${objectives.join("، ") || "—"})`,
  );
  return [`فصل ${chapterNumber}:`, ...lines].join("\n");
}

const ANSWER = `[
  {
    "chapterNumber": 1,
    "topicAId": "...",
    "topicATitle": "...",
    "topicBId": "...",
    "topicBTitle": "...",
    "rationale": "یک جمله: چرا این دو با هم جور می‌شوند",
    "focusGuidance": "یک جمله: معلم روی چه تمرکز کند",
    "mergedPlan": {
      "topic": "مفهوم مشترک کوتاه، حداکثر ۴۰ نویسه، بدون + و بدون واژه‌ی مرور",
      "specificObjectives": ["دانش‌آموز بتواند...", "دانش‌آموز بتواند...", "دانش‌آموز بتواند..."],
      "teachingSteps": [
        {
          "duration": 15,
          "title": "تقسیم نان میان دوستان",
          "description": "یک دایره روی تخته بکش و به ۴ بخش مساوی تقسیم کن. بپرس: «اگر ۲ بخش را بردارم، چه کسری از نان مانده؟» بچه‌ها همان را با کاغذ تا می‌کنند و نشان می‌دهند.",
          "notes": [{"type": "misconception", "text": "بعضی بخش‌های نامساوی را هم یک‌چهارم می‌گیرند."}]
        },
        {
          "duration": 10,
          "title": "جفت‌کردن کسرهای برابر",
          "description": "کسرهای ۱/۲، ۲/۴ و ۳/۶ را روی تخته بنویس. بپرس: «کدام‌ها یک اندازه‌اند؟» هر گروه با نوار کاغذی پاسخش را ثابت می‌کند.",
          "notes": [{"type": "misconception", "text": "بعضی مخرج بزرگ‌تر را کسر بزرگ‌تر می‌دانند."}]
        }
      ],
      "summary": "...",
      "estimatedTime": 90
    }
  }
]`;
