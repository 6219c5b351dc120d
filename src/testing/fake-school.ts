import { repositories } from "@/store/repositories/repositories";
import { installServer, type ServerCall } from "./fake-server";

/** A student as the school's list has her. */
export interface ListedStudent {
  id: string;
  firstName: string;
  lastName: string;
  [field: string]: unknown;
}

export const SCHOOL_OFFER = {
  offerId: "offer",
  organizationId: "school",
  organizationName: "دبستان بهار",
  status: "pending",
  kind: "homeroom",
  subjectIds: [] as string[],
  classroom: {
    orgClassroomId: "school-class",
    name: "پنجم الف",
    grade: 5 as number | null,
    branch: null as string | null,
    academicYear: "۱۴۰۵-۱۴۰۶",
    yearStart: 1405 as number | null,
  },
  createdAt: "2026-09-20T08:00:00.000Z",
};

/** A server with one school, which has one class for the teacher of this device. */
export async function installSchool() {
  const server = installServer();
  await repositories.appSettings.ensureSettings();
  await repositories.appSettings.patch({ deviceToken: "token-1" });
  const changes: object[] = [];
  const school = {
    server,
    offer: structuredClone(SCHOOL_OFFER),
    students: [] as ListedStudent[],
    /** What the offer's detail and the answer to its acceptance have besides. */
    detail: {} as object,
    links: [] as object[],
    schedule: undefined as object | undefined,
    sealsSchoolFile: false,
    isOnline: true,

    /** Ends or returns the link that an acceptance has made. */
    link(classroomId = "link"): void {
      const { organizationId, organizationName, classroom } = school.offer;
      const { orgClassroomId } = classroom;
      school.links = [
        { linkId: "link", organizationId, organizationName, orgClassroomId, classroomRecordId: classroomId },
      ];
    },
    /** Puts changes into the link's feed. */
    change(...news: { id: string; entity?: string; [field: string]: unknown }[]): void {
      for (const change of news) changes.push({ entity: "students", seq: changes.length + 1, ...change });
    },
  };

  const answer = (call: string, give: (asked: ServerCall) => object) =>
    server.answer(call, (asked) =>
      school.isOnline ? give(asked) : Promise.reject(new TypeError("Failed to fetch")),
    );
  const detail = () => ({
    ...school.offer,
    students: school.students,
    schedule: school.schedule,
    sealsSchoolFile: school.sealsSchoolFile,
    ...school.detail,
  });
  answer("GET /organization/offers", () => ({ offers: [school.offer] }));
  answer("GET /organization/offers/offer", detail);
  answer("POST /organization/offers/offer/accept", ({ body }) => {
    school.offer.status = "accepted";
    const classroomRecordId = body.classroomRecordId ?? "link";
    school.link(classroomRecordId);
    return { ...detail(), linkId: "link", classroomRecordId };
  });
  answer("POST /organization/offers/offer/decline", () => ({}));
  answer("GET /organization/links", () => ({ links: school.links }));
  answer("GET /organization/shares", () => ({ shares: [] }));
  answer("GET /organization/links/changes", ({ path }) => {
    const since = Number(new URLSearchParams(path.split("?")[1]).get("since"));
    return {
      changes: changes.slice(since),
      nextCursor: changes.length,
      hasMore: false,
      schedule: school.schedule,
      sealsSchoolFile: school.sealsSchoolFile,
    };
  });
  return school;
}
