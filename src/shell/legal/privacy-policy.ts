import type { LegalDocument } from "./legal-document";

/** Not written yet: it has a title and no sections. */
export const PRIVACY_POLICY: LegalDocument = {
  title: "حریم خصوصی",
  version: "۰",
  updatedAt: "",
  sections: [],
};
