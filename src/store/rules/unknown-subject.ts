/** Stands in for a subject whose row isn't there. */
export const UNKNOWN_SUBJECT = { name: "درس نامشخص", color: "#6366F1" } as const;
