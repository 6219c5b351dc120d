export interface LegalDocument {
  title: string;
  /** A whole number in Persian digits. */
  version: string;
  /** The Jalali day of the last change, as in "۱۴۰۵/۰۷/۰۱". */
  updatedAt: string;
  sections: readonly LegalSectionText[];
}

interface LegalSectionText {
  title: string;
  /** One that begins with "•" is an item of a list, one that begins with "⚠️" a caution. */
  paragraphs: readonly string[];
}
