import type { TestProject } from "vitest/node";
import { startPostgres } from "./postgres";

declare module "vitest" {
  interface ProvidedContext {
    /** Only for tests that run on PostgreSQL. */
    postgres?: string;
  }
}

let postgres: Awaited<ReturnType<typeof startPostgres>> | undefined;

/** One for all tests; each has a schema of its own in it. */
export async function setup({ provide }: TestProject) {
  postgres = await startPostgres();
  provide("postgres", postgres.address);
}

export const teardown = () => postgres?.stop();
