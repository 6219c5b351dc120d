/** The page of an address whose subsystem isn't built yet: its name and the plain truth. */
export function ComingPage({ title }: { title: string }) {
  return (
    <div className="mx-auto max-w-2xl p-(--gutter)">
      <h1 className="py-3 font-extrabold text-xl">{title}</h1>
      <p className="text-muted-foreground">این بخش هنوز آماده نیست.</p>
    </div>
  );
}
