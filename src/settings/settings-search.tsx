import { useEffect, useRef, useState } from "react";
import { teacherInfoTitleFa } from "@/roster/teacher-noun";
import { SearchField } from "@/shell/controls/search-field";
import { toPersianLetters } from "@/store/rules/persian-letters";
import {
  SETTINGS_SECTIONS,
  SETTINGS_TABS,
  type SettingsSectionId,
  type SettingsTabId,
} from "./settings-sections";

/** A tap on a hit takes the focus away before it counts. */
const CLOSE_AFTER_MS = 150;

interface SettingsSearchProps {
  grade: number | undefined;
  onPick: (section: SettingsSectionId, tab: SettingsTabId) => void;
}

/** Finds a section by its title or by another word for it. */
export function SettingsSearch({ grade, onPick }: SettingsSearchProps) {
  const closing = useRef<ReturnType<typeof setTimeout>>(undefined);
  const [text, setText] = useState("");
  const [isOpen, setOpen] = useState(false);
  const hits = findSections(text);
  useEffect(() => () => clearTimeout(closing.current), []);

  function clear() {
    clearTimeout(closing.current);
    setText("");
  }
  function pick({ id, tabId }: (typeof hits)[number]) {
    onPick(id, tabId);
    clear();
  }
  function handleKey(event: React.KeyboardEvent) {
    const [first] = hits;
    if (event.key === "Escape") clear();
    if (event.key === "Enter" && first) pick(first);
  }

  return (
    <search className="relative">
      <SearchField
        label="جست‌وجو در تنظیمات"
        placeholder="جست‌وجو در تنظیمات…"
        clearLabel="پاک کردن جست‌وجو"
        value={text}
        onChange={setText}
        onFocus={() => {
          clearTimeout(closing.current);
          setOpen(true);
        }}
        onBlur={() => {
          closing.current = setTimeout(() => setOpen(false), CLOSE_AFTER_MS);
        }}
        onKeyDown={handleKey}
      />
      {isOpen && text.trim() && (
        <div className="card absolute inset-x-0 top-full z-10 mt-1.5 max-h-[50vh] overflow-y-auto bg-sheet">
          {hits.length === 0 && <p className="p-4 text-muted-foreground text-sm">نتیجه‌ای پیدا نشد.</p>}
          <ul className="rows">
            {hits.map((hit) => (
              <li key={hit.id}>
                <button
                  type="button"
                  onClick={() => pick(hit)}
                  className="flex min-h-12 w-full items-center justify-between gap-3 px-4 py-2 text-start active:bg-muted"
                >
                  <span className="font-semibold">
                    {hit.id === "teacher-info" ? teacherInfoTitleFa(grade) : hit.title}
                  </span>
                  <span className="text-muted-foreground text-xs">در: {tabLabel(hit.tabId)}</span>
                </button>
              </li>
            ))}
          </ul>
        </div>
      )}
    </search>
  );
}

const tabLabel = (id: SettingsTabId) => SETTINGS_TABS.find((tab) => tab.id === id)?.label;

function findSections(text: string) {
  const query = normalizeSettingsQuery(text);
  if (!query) return [];
  return SETTINGS_SECTIONS.filter(({ title, keywords }) =>
    [title, ...keywords].some((word) => normalizeSettingsQuery(word).includes(query)),
  );
}

/** Arabic and Persian letters, and words with and without their joiner, count as the same. */
export function normalizeSettingsQuery(text: string): string {
  return toPersianLetters(text).replaceAll("\u200c", "").toLowerCase().trim();
}
