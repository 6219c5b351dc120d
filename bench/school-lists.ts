import { mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { readCommand } from "../server/operator/commands";
import type { openServer } from "../server/server";

type Server = Awaited<ReturnType<typeof openServer>>;

const CLASSES = 30;
const STUDENTS = 1000;
const DAYS = ["شنبه", "یکشنبه", "دوشنبه", "سه‌شنبه", "چهارشنبه"];

/** Milliseconds that the operator waits for a whole school, and for how many of them nobody else can write. */
export async function timeToTakeIn(
  server: Server,
  folder: string,
): Promise<{ whole: number; locked: number }> {
  const lists = join(folder, "school");
  await mkdir(lists);
  for (const [name, lines] of Object.entries(listsOfSchool()))
    await writeFile(join(lists, name), lines.join("\n"));

  let locked = 0;
  const { database } = server;
  const transaction = database.transaction.bind(database);
  database.transaction = async (work) => {
    const start = performance.now();
    const result = await transaction(work);
    locked = performance.now() - start;
    return result;
  };
  const start = performance.now();
  const command = readCommand([
    "school",
    "--id",
    "bench",
    "--name",
    "بهار",
    "--year",
    "1405",
    "--folder",
    lists,
  ]);
  if (typeof command === "string") throw new Error(command);
  await command({ ...server, now: Date.now() });
  return { whole: performance.now() - start, locked };
}

function listsOfSchool(): Record<string, string[]> {
  const codes = Array.from({ length: CLASSES }, (_, index) => `C${index}`);
  const students = Array.from({ length: STUDENTS }, (_, index) => [
    ...[codes[index % CLASSES], index + 1, "زهرا", `احمدی ${index}`, 1_000_000_000 + index],
    ...["1396/2/3", "علی", `0912${1_000_000 + index}`, `0935${1_000_000 + index}`],
  ]);
  return {
    "classes.csv": ["کد کلاس,نام کلاس,پایه", ...codes.map((code) => `${code},کلاس ${code},5`)],
    "students.csv": [
      "کد کلاس,شماره دانش‌آموزی,نام,نام خانوادگی,کد ملی,تاریخ تولد (شمسی),نام ولی,موبایل پدر,موبایل مادر",
      ...students.map((cells) => cells.join()),
    ],
    "teachers.csv": [
      "کد کلاس,موبایل,درس‌ها",
      ...codes.map((code, index) => `${code},${9_120_000_000 + index},`),
    ],
    "timetable.csv": [
      "کد کلاس,روز,زنگ ۱,زنگ ۲,زنگ ۳,زنگ ۴,زنگ ۵",
      ...codes.flatMap((code) => DAYS.map((day) => `${code},${day},فارسی,ریاضی,علوم,قرآن,هنر`)),
    ],
  };
}
