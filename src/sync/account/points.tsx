/** What an important step brings, one thing after the other. */
export function Points({ points }: { points: readonly string[] }) {
  return (
    <ul className="grid gap-2 text-sm">
      {points.map((point) => (
        <li key={point} className="flex gap-1.5">
          <span aria-hidden>•</span> {point}
        </li>
      ))}
    </ul>
  );
}
