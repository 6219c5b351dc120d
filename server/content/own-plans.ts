import type { Services } from "../services";
import { type Curriculum, readCurriculum } from "./curriculum";
import { publishCurriculum } from "./publish";

/** The texts of the folders "grade-3" and the like. */
const TEXTS = import.meta.glob<string>("./grade-*/*.md", { query: "?raw", import: "default", eager: true });

/** What the server offers of itself, until an operator publishes the same grade. */
export async function publishOwnPlans({ database }: Pick<Services, "database">) {
  for (const curriculum of readOwnPlans()) await publishCurriculum(database, curriculum, "server");
}

export function readOwnPlans(): Curriculum[] {
  const paths = Object.keys(TEXTS);
  const folders = new Set(paths.map((path) => path.slice(0, path.lastIndexOf("/") + 1)));
  return [...folders].map((folder) =>
    readCurriculum(
      Number(/\d+/.exec(folder)?.[0]),
      paths
        .filter((path) => path.startsWith(folder))
        .map((path) => ({ name: path.slice(folder.length), text: TEXTS[path] ?? "" })),
    ),
  );
}
