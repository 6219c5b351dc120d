import { useEffect, useState } from "react";
import { assetCacheService } from "@/content/media/cache/asset-cache-service";
import { formatBytesFa } from "@/content/media/cache/format-bytes-fa";
import { readStorageBudget } from "@/content/media/cache/web-media-cache";

/** Worked out once: the figure is a rough one anyway. */
let reading: Promise<string | undefined> | undefined;

async function readFreeSpace(): Promise<string | undefined> {
  const budget = assetCacheService.isNative() ? null : await readStorageBudget();
  const free = budget ? budget.quotaBytes - budget.usageBytes : 0;
  return free > 0 ? `فضای در دسترس مرورگر: حدود ${formatBytesFa(free)}` : undefined;
}

export function useFreeSpace(): string | undefined {
  const [text, setText] = useState<string>();
  useEffect(() => {
    reading ??= readFreeSpace();
    void reading.then(setText);
  }, []);
  return text;
}
