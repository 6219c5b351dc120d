import type { ReactNode } from "react";
import type { LegalDocument } from "./legal-document";

export interface LegalReaderProps {
  document: LegalDocument;
  onClose: () => void;
}

/** Shows one document over the page until the teacher closes it. Draws nothing yet. */
export function LegalReader(_props: LegalReaderProps): ReactNode {
  return null;
}
