/** A school year such as ۱۴۰۵-۱۴۰۶, the earlier one at the right whatever stands before it. */
export function AcademicYear({ children }: { children: string }) {
  return <bdi className="arabic-numbers">{children}</bdi>;
}
