/** The bare text of a reply: without a fence around it and without a word that only announces it. */
export function cleanPlainText(reply: string): string {
  const text = reply.trim();
  const [, fenced] = /```(?:json)?\s*([\s\S]*?)\s*```/.exec(text) ?? [];
  return (fenced ?? text.replace(/^```(?:json)?\s*/, ""))
    .trim()
    .replace(/^(?:بفرمایید|پاسخ|خروجی|متن پیام|این هم)\s*[:：]\s*/, "")
    .trim();
}

/** The JSON of a reply, also when words stand around it or its list was cut off. Throws when there is none. */
export function parseLooseJson(reply: string): unknown {
  const text = reply.replace(/^\s*```(?:json)?\s*$/gim, "").trim();
  for (const candidate of candidatesIn(text)) {
    try {
      return JSON.parse(candidate);
    } catch {
      // The next one may do.
    }
  }
  throw new Error(`پاسخ AI به JSON قابل پارس نبود (طول متن: ${reply.length} کاراکتر)`);
}

function* candidatesIn(text: string): Generator<string> {
  yield text;
  const start = text.search(/[[{]/);
  if (start < 0) return;
  const end = Math.max(text.lastIndexOf("}"), text.lastIndexOf("]"));
  if (end > start) yield text.slice(start, end + 1);
  yield text.slice(start);
  const repaired = closeCutList(text.slice(start));
  if (repaired) yield repaired;
}

/** A list that the model stopped writing, up to its last whole entry. */
function closeCutList(text: string): string | undefined {
  let depth = 0;
  let isInString = false;
  let lastEntryEnd = 0;
  for (let index = 0; index < text.length; index++) {
    const character = text.charAt(index);
    if (isInString && character === "\\") index++;
    else if (character === '"') isInString = !isInString;
    else if (isInString) continue;
    else if (/[[{]/.test(character)) depth++;
    else if (/[\]}]/.test(character) && --depth === 1) lastEntryEnd = index + 1;
  }
  return text.startsWith("[") && lastEntryEnd ? `${text.slice(0, lastEntryEnd)}]` : undefined;
}
