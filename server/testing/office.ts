import { rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { operate } from "./operate";
import { startTestServer, temporaryFolder } from "./test-server";

/** The number of the teacher whom the lists name. */
export const TEACHER = "09121234567";

/** A class of her own, and another one in which she teaches mathematics. */
const LISTS = {
  "classes.csv": `کد کلاس,نام کلاس,پایه
3A,سوم الف,۳
7A,هفتم یک,7`,
  "students.csv": `کد کلاس,شماره دانش‌آموزی,نام,نام خانوادگی,کد ملی,موبایل مادر
3A,1,زهرا,احمدی,1234567891,09350000001
3A,2,سارا,کریمی,,
7A,3,مریم,رضایی,,`,
  "teachers.csv": `کد کلاس,موبایل,درس‌ها
3A,${TEACHER},
7A,${TEACHER},ریاضی`,
  "timetable.csv": `کد کلاس,روز,زنگ ۱,زنگ ۲,زنگ ۳,زنگ ۴,زنگ ۵
3A,شنبه,فارسی,ریاضی,,,
7A,سه شنبه,ریاضی,عربی,,,`,
};
type Lists = Partial<Record<keyof typeof LISTS, string | Uint8Array | null>>;

/** A server and a school's office that sends its lists in. */
export async function startOffice() {
  const server = await startTestServer();
  const folder = temporaryFolder();
  let options = ["--id", "bahar", "--name", "دبستان بهار", "--year", "1405"];
  const office = {
    server,
    /** Sends the lists in with these files changed; null leaves one out. Later calls keep the changes. */
    async send(lists: Lists = {}, ...more: string[]): Promise<string> {
      for (const [name, content] of Object.entries(lists)) {
        if (content === null) rmSync(join(folder, name), { force: true });
        else writeFileSync(join(folder, name), content);
      }
      return operate(server, "school", ...options, "--folder", folder, ...more);
    },
    nextYear() {
      options = ["--id", "bahar", "--year", "1406"];
    },
    /** A device on which the teacher has signed in, with its calls. */
    async signIn(phone = TEACHER) {
      const { token, deviceId } = await server.register();
      await server.signIn(token, phone);
      const get = async (path: string) =>
        (await server.call("GET", `/organization/${path}`, { token })).answer;
      const post = async (path: string, body: object = {}) =>
        (await server.call("POST", `/organization/${path}`, { token, body })).answer;
      return { token, deviceId, get, post };
    },
  };
  writeLists(folder);
  return office;
}

export function writeLists(folder: string) {
  for (const [name, content] of Object.entries(LISTS)) writeFileSync(join(folder, name), content);
}
