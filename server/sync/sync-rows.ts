import { z } from "zod";
import type { Queries } from "../database/database";
import type { Encryption } from "../encryption";
import { rowKey } from "./rules/account";
import { deletionsOf, isSheet, type StoredRow } from "./rules/stored-rows";

/** The privacy text promises that these fields of a student are kept apart from the others and encrypted. */
const SECRET_FIELDS = ["nationalCode", "specialNeeds", "familyStatus", "schoolFile"];
const PAGE_BYTES = 262_144;
const FORGOTTEN_AT_ONCE = 500;
const OF_ENTITIES = "AND entity IN (SELECT value FROM json_each(?4))";

const databaseRow = z.object({
  entity: z.string(),
  id: z.string(),
  seq: z.number(),
  content: z.string(),
  secrets: z.string().nullable(),
});
const pageRow = databaseRow.extend({ upcoming: z.number() });
const liveCounts = z.object({ classrooms: z.number(), students: z.number(), hasRecords: z.number() });

/** One account's synchronised rows, as they lie in the database. */
export class SyncRows {
  readonly #accountId: string;
  readonly #queries: Queries;
  readonly #encryption: Encryption;

  constructor(accountId: string, queries: Queries, encryption: Encryption) {
    this.#accountId = accountId;
    this.#queries = queries;
    this.#encryption = encryption;
  }

  /** Of the rows with these names those that are there, by `rowKey`. */
  async named(names: readonly Record<string, unknown>[]): Promise<Map<string, StoredRow>> {
    const rows = await this.#queries.select(
      databaseRow,
      `SELECT entity, sync_rows.id, seq, content, secrets FROM json_each(?) CROSS JOIN sync_rows
        WHERE account_id = ? AND entity = value ->> 0 AND sync_rows.id = value ->> 1`,
      [JSON.stringify(names.map(({ entity, id }) => [entity, id])), this.#accountId],
    );
    return new Map(rows.map((row) => [rowKey(row.entity, row.id), this.#read(row)]));
  }

  /** The live students of a classroom. */
  async studentsOf(classroomId: string): Promise<StoredRow[]> {
    const rows = await this.#queries.select(
      databaseRow,
      `SELECT entity, id, seq, content, secrets FROM sync_rows
        WHERE account_id = ? AND entity = 'students' AND is_live = 1`,
      [this.#accountId],
    );
    const students = rows.map((row) => this.#read(row));
    return students.filter((row) => !isSheet(row) && row.payload?.classroomId === classroomId);
  }

  /** The rows above the cursor: as many as fit a page, but at least one. */
  async page(cursor: number, limit: number, entities?: readonly string[]) {
    const rows = await this.#queries.select(
      pageRow,
      `WITH upcoming AS (
          SELECT seq, row_number() OVER (ORDER BY seq) AS place, sum(bytes) OVER (ORDER BY seq) AS bytes FROM (
            SELECT seq, octet_length(content) + coalesce(octet_length(secrets), 0) AS bytes
              FROM sync_rows WHERE account_id = ?1 AND seq > ?2 ${entities ? OF_ENTITIES : ""}
              ORDER BY seq LIMIT ?3 + 1) AS sizes)
        SELECT entity, id, seq, content, secrets, (SELECT count(*) FROM upcoming) AS upcoming FROM sync_rows
          WHERE account_id = ?1
            AND seq IN (SELECT seq FROM upcoming WHERE place = 1 OR place <= ?3 AND bytes <= ${PAGE_BYTES})
          ORDER BY seq`,
      [this.#accountId, cursor, limit, ...(entities ? [JSON.stringify(entities)] : [])],
    );
    return { rows: rows.map((row) => this.#read(row)), hasMore: rows.length < (rows[0]?.upcoming ?? 0) };
  }

  /** The highest number that a row has. */
  async lastSeq(): Promise<number> {
    const [last] = await this.#queries.select(
      z.object({ seq: z.number() }),
      "SELECT coalesce(max(seq), 0) AS seq FROM sync_rows WHERE account_id = ?",
      [this.#accountId],
    );
    return last?.seq ?? 0;
  }

  /** `hasRecords`: anything is live that the teacher has entered about a classroom. */
  async live() {
    const live = "FROM sync_rows WHERE account_id = ?1 AND is_live = 1";
    const [found] = await this.#queries.select(
      liveCounts,
      `SELECT (SELECT count(*) ${live} AND entity = 'classrooms') AS classrooms,
        (SELECT count(*) ${live} AND entity = 'students') AS students,
        EXISTS (SELECT 1 ${live} AND entity NOT IN ('teachers', 'lessonContent')) AS "hasRecords"`,
      [this.#accountId],
    );
    return { classrooms: 0, students: 0, ...found, hasRecords: found?.hasRecords === 1 };
  }

  async save(rows: readonly StoredRow[]) {
    await this.#queries.run(
      `INSERT INTO sync_rows (account_id, entity, id, seq, is_live, content, secrets)
        SELECT ?, value ->> 0, value ->> 1, CAST(value ->> 2 AS BIGINT), CAST(value ->> 3 AS BIGINT),
          value ->> 4, value ->> 5 FROM json_each(?) WHERE true
        ON CONFLICT (account_id, entity, id) DO UPDATE SET seq = excluded.seq, is_live = excluded.is_live,
          content = excluded.content, secrets = excluded.secrets`,
      [this.#accountId, JSON.stringify(rows.map((row) => this.#write(row)))],
    );
  }

  /** Takes away some of what is live and keeps what was deleted, for devices that don't know of it yet. Gives false once nothing is left. */
  async forgetSome(): Promise<boolean> {
    const rows = await this.#queries.select(
      databaseRow,
      `SELECT entity, id, seq, content, NULL AS secrets FROM sync_rows WHERE account_id = ? AND is_live = 1
        LIMIT ${FORGOTTEN_AT_ONCE}`,
      [this.#accountId],
    );
    await this.#queries.run(
      "DELETE FROM sync_rows WHERE account_id = ? AND seq IN (SELECT CAST(value AS BIGINT) FROM json_each(?))",
      [this.#accountId, JSON.stringify(rows.map(({ seq }) => seq))],
    );
    await this.save(rows.map((row) => deletionsOf(this.#read(row))).filter((row) => row !== undefined));
    return rows.length > 0;
  }

  #read({ entity, id, seq, content, secrets }: z.infer<typeof databaseRow>): StoredRow {
    const state = JSON.parse(content);
    if (secrets !== null) Object.assign(state.payload, JSON.parse(this.#encryption.decrypt(secrets)));
    return { entity, id, seq, ...state };
  }

  #write(row: StoredRow) {
    const { entity, id, seq, ...state } = row;
    if (isSheet(row)) {
      const isLive = Object.values(row.entries).some(({ del }) => !del);
      return [entity, id, seq, Number(isLive), JSON.stringify(state), null];
    }
    const isSecret = ([field]: [string, unknown]) => entity === "students" && SECRET_FIELDS.includes(field);
    const fields = Object.entries(row.payload ?? {});
    const secrets = fields.filter(isSecret);
    const payload = row.payload && Object.fromEntries(fields.filter((field) => !isSecret(field)));
    return [
      entity,
      id,
      seq,
      Number(!row.deleted),
      JSON.stringify({ ...state, payload }),
      secrets.length > 0 ? this.#encryption.encrypt(JSON.stringify(Object.fromEntries(secrets))) : null,
    ];
  }
}
