import type { LegalDocument } from "./legal-document";

/** Not written yet: it has a title and no sections. */
export const TERMS_OF_USE: LegalDocument = {
  title: "شرایط استفاده",
  version: "۰",
  updatedAt: "",
  sections: [],
};
