import { readDayFlags } from "@/lessons/day-flags";
import { teachingService } from "@/lessons/teaching-service";
import { currentTime } from "@/platform/clock";
import { requireActiveClassroomId } from "@/shell/classroom/active-classroom";
import { repositories } from "@/store/repositories/repositories";
import { addDays, getTodayString, parseDateLocal, toDateString } from "@/store/rules/dates";
import { fullNameOf } from "@/store/rules/student-names";
import { readChapterAlerts } from "./chapter-alerts";
import { composeHomeDay, getTeacherName, readHomeAttendance, readHomeLessons } from "./home-today";
import type { HomeAlert, HomeLesson, HomeTodayData } from "./home-today-data";

const STRUGGLING_DAYS = 14;
const STRUGGLING_MOST = 5;

interface DailyBriefingExtras {
  /** Each of today's lessons with the topic that comes next. */
  lessonTopics: string[];
  /** Names of those who lately needed help in one of today's subjects. */
  strugglingStudents: string[];
}

/** For whoever asks once. The home page reads the same in parts that follow every change. */
export const homeTodayService = {
  getTeacherName,

  async getTodayData(now: Date = currentTime()): Promise<HomeTodayData> {
    const classroomId = await requireActiveClassroomId();
    const date = toDateString(now);
    const [classroom, flags] = await Promise.all([
      repositories.classroom.getById(classroomId),
      readDayFlags(classroomId, date),
    ]);
    const [teacherName, day, attendance, alerts] = await Promise.all([
      getTeacherName(classroom?.grade),
      readHomeLessons(classroomId, date, classroom?.rotationAnchor),
      readHomeAttendance(classroomId, date),
      classroom ? readChapterAlerts(classroomId, classroom.grade, flags.examAlertsEnabled, date) : [],
    ]);
    const classroomTitle = classroom?.name ?? "کلاس";
    const known = { classroomId, classroomTitle, date, teacherName };
    return { ...composeHomeDay({ ...known, flags, day, alerts }), ...attendance };
  },

  async getTopicAndChapterAlerts(classroomId: string): Promise<HomeAlert[]> {
    const today = getTodayString();
    const [classroom, { examAlertsEnabled }] = await Promise.all([
      repositories.classroom.getById(classroomId),
      readDayFlags(classroomId, today),
    ]);
    return classroom ? readChapterAlerts(classroomId, classroom.grade, examAlertsEnabled, today) : [];
  },

  async getDailyBriefingExtras(
    classroomId: string,
    lessons: readonly HomeLesson[],
  ): Promise<DailyBriefingExtras> {
    const classroom = await repositories.classroom.getById(classroomId);
    if (!classroom) return { lessonTopics: [], strugglingStudents: [] };
    const [topics, questions, students] = await Promise.all([
      Promise.all(
        lessons.map(({ subjectId }) =>
          teachingService.getContentForLesson(classroomId, subjectId, classroom.grade),
        ),
      ),
      repositories.classroomQuestion.getByClassroomId(classroomId),
      repositories.student.getByClassroomId(classroomId),
    ]);

    const since = toDateString(addDays(parseDateLocal(getTodayString()), -STRUGGLING_DAYS));
    const subjectIds = new Set(lessons.map((lesson) => lesson.subjectId));
    const strugglingIds = questions
      .filter(({ subjectId, date }) => subjectIds.has(subjectId) && date >= since)
      .filter((question) => question.performanceLevel === "needsEffort")
      .map((question) => question.studentId);
    return {
      lessonTopics: lessons.flatMap(({ subjectName }, place) => {
        const topic = topics[place]?.topic;
        return topic === undefined ? [] : [`${subjectName}: ${topic}`];
      }),
      strugglingStudents: [...new Set(strugglingIds)]
        .flatMap((id) => students.find((student) => student.id === id) ?? [])
        .slice(0, STRUGGLING_MOST)
        .map(fullNameOf),
    };
  },
};
