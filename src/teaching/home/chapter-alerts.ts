import { linkTo } from "@/shell/addresses";
import { TeacherError } from "@/store/core/teacher-error";
import { repositories } from "@/store/repositories/repositories";
import { toPersianDigits } from "@/store/rules/digits";
import { chapterAlertFinder, type FinishedChapter, type TaughtTopic } from "./finished-chapters";
import type { HomeAlert } from "./home-today-data";

const CHAPTER_END = "chapterEnd-";

/** What follows from the topics and chapters that a class has finished by today. */
export async function readChapterAlerts(
  classroomId: string,
  grade: number,
  hasExamAlerts: boolean,
  today: string,
): Promise<HomeAlert[]> {
  const taught = await chapterAlertFinder.getLatestTaughtPerSubject(classroomId, grade);
  const [topicEnds, chapters, dismissed] = await Promise.all([
    Promise.all(taught.filter(({ content }) => !content.isChapterEnd).map(alertOfTopic)),
    hasExamAlerts ? chapterAlertFinder.getChapterEndAlerts(classroomId, grade, taught, today) : [],
    loadDismissedChapterAlerts(),
  ]);
  const chapterEnds = chapters
    .map((chapter) => alertOfChapter(classroomId, chapter))
    .filter((alert) => !dismissed.has(alert.id));
  return [...topicEnds.flat(), ...chapterEnds];
}

/** Only where there is a worksheet for it. */
async function alertOfTopic({ subjectId, content }: TaughtTopic): Promise<HomeAlert[]> {
  const worksheet = await repositories.worksheet.getByLessonContentId(content.id);
  if (!worksheet) return [];
  return [
    {
      id: `topicEnd-${content.id}`,
      type: "topicEnd",
      subjectId,
      message: `مبحث «${content.topic}» تمام شد — کاربرگ آماده ارسال است`,
      href: linkTo("/content-bank/worksheets", {
        subject: subjectId,
        chapter: String(content.chapterNumber),
      }),
      dismissible: false,
    },
  ];
}

function alertOfChapter(classroomId: string, chapter: FinishedChapter): HomeAlert {
  const { subjectId, subjectName, chapterNumber, chapterLabel } = chapter;
  const name = chapterLabel ?? `فصل ${toPersianDigits(chapterNumber)}`;
  return {
    id: chapterEndAlertId(classroomId, subjectId, chapterNumber),
    type: "chapterEnd",
    subjectId,
    message: `${name} ${subjectName} تمام شد — وقت آزمون مداد کاغذی است`,
    href: linkTo("/content-bank/browse", { subjectId, chapter: String(chapterNumber), tab: "paper-exam" }),
    dismissible: true,
  };
}

export function chapterEndAlertId(classroomId: string, subjectId: string, chapterNumber: number): string {
  return `${CHAPTER_END}${classroomId}-${subjectId}-${chapterNumber}`;
}

export async function loadDismissedChapterAlerts(): Promise<Set<string>> {
  return new Set((await repositories.teacher.getCurrent())?.dismissedChapterAlerts);
}

/** The teacher never hears of this chapter again, on any of her devices. */
export async function dismissChapterAlert(id: string): Promise<void> {
  if (!id.startsWith(CHAPTER_END)) throw new TeacherError("فقط هشدار پایان فصل رد شدنی است");
  await repositories.teacher.addDismissedChapterAlert(id);
}
