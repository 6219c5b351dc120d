/** What one pull has done, changes counted. */
export interface PullStats {
  pages: number;
  changes: number;
  applied: number;
  skippedDirty: number;
  corrupt: number;
  unknown: number;
  orderOnlyMissing: number;
  alreadyHave: number;
  cursorReset: number;
  skippedEmpty: number;
  /** Only when kinds of records were fetched that the cursor did not cover. */
  entityPages?: number;
}

/** What has to be computed anew after a pull. */
export interface PullTouched {
  /** Classroom and subject, joined by "|". */
  progress: Set<string>;
  classrooms: Set<string>;
  /** Classrooms that got another grade. */
  regraded: Set<string>;
}
