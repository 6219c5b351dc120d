import { APP_VERSION_CODE } from "@/shell/server/installed-version";
import { useInstalledVersion } from "@/shell/server/use-installed-version";
import { toPersianDigits } from "@/store/rules/digits";

declare const __COMMIT__: string;

export function VersionLine() {
  const name = useInstalledVersion();
  return (
    <p className="min-h-5 text-center text-muted-foreground text-xs">
      {name && (
        <>
          نسخه {toPersianDigits(name)} · ساخت {toPersianDigits(APP_VERSION_CODE)}
          {__COMMIT__ && (
            <>
              {" · "}
              <bdi dir="ltr" className="font-mono">
                {__COMMIT__}
              </bdi>
            </>
          )}
        </>
      )}
    </p>
  );
}
