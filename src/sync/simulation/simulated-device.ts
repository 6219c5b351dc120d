import type { DBCore } from "dexie";
import { isTeacherOwned } from "@/content/model/topic-ownership";
import { applyPendingTeacherOrders } from "@/content/packages/pending-teacher-orders";
import { keepTeacherOrder } from "@/content/packages/plan-orders";
import { LocalDatabase } from "@/store/core/db";
import { createBaseEntity, TEACHER_ID, weeklyScheduleId } from "@/store/core/ids";
import type { LessonContent } from "@/store/core/records";
import { freshInstallMigrationFlags } from "@/store/core/schema";
import { NOTICE_VERSION } from "@/store/core/settings-row";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { pickSessionContent } from "@/store/rules/lesson-sequence";

const PHONE = "09120000000";

/** A phone or a computer with a database of its own, whose page can die between any two steps. */
export class SimulatedDevice {
  readonly db: LocalDatabase;
  /** How wrong its clock is. */
  skewMs = 0;
  /** How many steps the page has left; none while nobody wants it to die. */
  #stepsLeft = Number.POSITIVE_INFINITY;
  #pages = 0;

  constructor(name: string) {
    this.db = new LocalDatabase(`dorvik-simulation-${name}`);
    this.db.use({
      stack: "dbcore",
      name: "mortality",
      create: (core): DBCore => ({
        ...core,
        transaction: (...args) => {
          if (this.isDead) throw new Error("The page is dead");
          this.#stepsLeft -= 1;
          return core.transaction(...args);
        },
      }),
    });
  }

  get isDead(): boolean {
    return this.#stepsLeft <= 0;
  }

  get isMortal(): boolean {
    return Number.isFinite(this.#stepsLeft);
  }

  /** From now on each transaction is a step. */
  dieAfter(steps: number): void {
    this.#stepsLeft = steps;
  }

  /** Whatever the teacher does between two steps of a round doesn't count. */
  async unharmed<Result>(work: () => Promise<Result>): Promise<Result> {
    const left = this.#stepsLeft;
    this.#stepsLeft = Number.POSITIVE_INFINITY;
    try {
      return await work();
    } finally {
      this.#stepsLeft = left;
    }
  }

  /** What a page keeps in memory is gone, and every start looks at all rows again. */
  async loadPage(): Promise<void> {
    this.#stepsLeft = Number.POSITIVE_INFINITY;
    await this.db.appSettings.toCollection().modify({ appVersion: `page-${++this.#pages}` });
  }

  /** As the first run leaves it. */
  async setUp(topics: readonly string[]): Promise<void> {
    const { db } = this;
    setReadOnlyMode(db.name, false);
    await db.transaction("rw", db.tables, async () => {
      await Promise.all(db.tables.map((table) => table.clear()));
      const classroom = {
        ...createBaseEntity(),
        name: "پنجم",
        grade: 5,
        academicYear: "۱۴۰۵",
        isActive: true,
      };
      const lesson = { classroomId: classroom.id, dayOfWeek: 1, lessonOrder: 1, subjectId: "s" };
      await db.appSettings.add({
        ...createBaseEntity(),
        ...freshInstallMigrationFlags(""),
        theme: "system",
        onboardingCompleted: true,
        notificationsEnabled: false,
        aiSensitiveDataConsent: false,
        progressAlertsEnabled: false,
        examAlertsEnabled: false,
        fontScale: 1,
        contentSeedVersion: 0,
      });
      await db.teachers.add({ ...createBaseEntity(), id: TEACHER_ID, fullName: "مریم", _dirty: 1 });
      await db.classrooms.add({ ...classroom, _dirty: 1 });
      await db.weeklySchedules.add({
        ...createBaseEntity(),
        ...lesson,
        id: weeklyScheduleId(lesson) ?? "",
        _dirty: 1,
      });
    });
    await this.install(topics);
    await this.loadPage();
  }

  /** A package of lesson plans comes, perhaps again. */
  async install(topics: readonly string[]): Promise<void> {
    const { db } = this;
    await db.transaction("rw", db.lessonContent, async () => {
      for (const topic of topics.map(officialTopic)) {
        const existing = await db.lessonContent.get(topic.id);
        if (!existing || !isTeacherOwned(existing))
          await db.lessonContent.put(keepTeacherOrder(topic, existing));
      }
    });
    await applyPendingTeacherOrders(db);
  }

  async signIn(): Promise<void> {
    await this.db.appSettings
      .toCollection()
      .modify({ phone: PHONE, deviceToken: this.db.name, syncNoticeAckVersion: NOTICE_VERSION });
  }
}

function officialTopic(id: string, index: number): LessonContent {
  return {
    ...createBaseEntity(),
    ...pickSessionContent({ topic: id, section: 1, source: "package", pageStart: index, pageEnd: index }),
    id,
    grade: 5,
    subjectId: "s",
    planOrder: index,
    isPlanAvailable: true,
  };
}
