import { useEffect, useState } from "react";
import { getInstalledVersion } from "./installed-version";

/** The installed version's name, undefined until it is known. */
export function useInstalledVersion(): string | undefined {
  const [name, setName] = useState<string>();
  useEffect(() => {
    let shown = true;
    void getInstalledVersion().then((installed) => {
      if (shown && installed.name) setName(installed.name);
    });
    return () => {
      shown = false;
    };
  }, []);
  return name;
}
