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

export function emptyPullStats(): PullStats {
  return {
    pages: 0,
    changes: 0,
    applied: 0,
    skippedDirty: 0,
    corrupt: 0,
    unknown: 0,
    orderOnlyMissing: 0,
    alreadyHave: 0,
    cursorReset: 0,
    skippedEmpty: 0,
  };
}
