import { Link } from "wouter";
import { linkTo } from "@/shell/addresses";

export function NotFoundPage() {
  return (
    <main className="mx-auto flex min-h-dvh max-w-sm flex-col items-center justify-center gap-3 p-4 text-center">
      <h1 className="font-extrabold text-xl">این صفحه پیدا نشد</h1>
      <p className="text-muted-foreground text-sm">شاید نشانی اشتباه نوشته شده یا صفحه جابه‌جا شده باشد.</p>
      <Link
        href={linkTo("/")}
        className="mt-2 flex min-h-12 items-center rounded-md bg-primary px-6 font-semibold text-primary-foreground"
      >
        رفتن به خانه
      </Link>
    </main>
  );
}
