const NAMES = "علی محمد حسین حسن رضا مهدی زهرا فاطمه مریم سارا نازنین پریسا کامران بابک کیوان";

/** Given names by which the shield recognises a child. */
export const KNOWN_NAMES: ReadonlySet<string> = new Set(NAMES.split(" "));
