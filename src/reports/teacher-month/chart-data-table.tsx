import { toPersianDigits } from "@/store/rules/digits";

interface ChartDataTableProps {
  caption: string;
  heads: readonly string[];
  /** The first cell names the row. */
  rows: readonly (readonly [string, ...(string | number)[]])[];
}

/** What a chart shows, for whoever can't see it. */
export function ChartDataTable({ caption, heads, rows }: ChartDataTableProps) {
  return (
    // The table itself would keep the width of its words, and with a large font the page would scroll sideways.
    <div className="sr-only">
      <table>
        <caption>{caption}</caption>
        <thead>
          <tr>
            {heads.map((head) => (
              <th key={head} scope="col">
                {head}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map(([name, ...cells], row) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two subjects may have the same name, and rows keep nothing.
            <tr key={row}>
              <th scope="row">{toPersianDigits(name)}</th>
              {cells.map((cell, column) => (
                <td key={heads[column + 1]}>{toPersianDigits(cell)}</td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}
