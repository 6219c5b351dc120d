/** All that was recorded of one student's behaviour. */
export interface BehaviorReportRow {
  studentId: string;
  studentName: string;
  positiveCount: number;
  negativeCount: number;
  /** General notes. */
  noteCount: number;
  totalEvents: number;
  lastEventDate: string | null;
  isActive: boolean;
}

export interface BehaviorReport {
  items: BehaviorReportRow[];
  isLoading: boolean;
  error: string | null;
}

/** The active classroom's students, most negative points first. Nothing is read yet, so it goes on loading. */
export function useBehaviorReport(): BehaviorReport {
  return { items: [], isLoading: true, error: null };
}
