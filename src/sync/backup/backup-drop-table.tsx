import { toPersianDigits } from "@/store/rules/digits";
import type { BackupDrop } from "./backup-guard";
import { BACKUP_TABLE_LABELS, byImportance } from "./backup-texts";

/** What this phone lacks most beside the server's latest backup. */
export function BackupDropTable({ drop }: { drop: BackupDrop }) {
  const rows = drop.tables
    .filter(({ table, local, server }) => BACKUP_TABLE_LABELS[table] && server > local)
    .sort((a, b) => byImportance({ ...a, count: a.server }, { ...b, count: b.server }))
    .slice(0, 4);
  if (rows.length === 0) return null;
  return (
    <table className="w-full text-sm">
      <thead>
        <tr className="text-muted-foreground text-xs">
          <td />
          <th className="px-2 py-1 font-normal">روی این گوشی</th>
          <th className="px-2 py-1 font-normal">روی سرور</th>
        </tr>
      </thead>
      <tbody>
        {rows.map(({ table, local, server }) => (
          <tr key={table} className="border-line border-t text-center">
            <th className="py-1.5 ps-1 text-start font-normal">{BACKUP_TABLE_LABELS[table]}</th>
            <td className="font-bold text-destructive-foreground">{toPersianDigits(local)}</td>
            <td>{toPersianDigits(server)}</td>
          </tr>
        ))}
      </tbody>
    </table>
  );
}
