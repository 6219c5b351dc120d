import { LegalReader } from "./legal-reader";
import { PRIVACY_POLICY } from "./privacy-policy";
import { TERMS_OF_USE } from "./terms-of-use";

const TEXTS = { privacy: PRIVACY_POLICY, terms: TERMS_OF_USE };

export type ConsentText = keyof typeof TEXTS;

/** What the teacher agrees to when she signs in. The texts are long, so they come apart from the page that asks. */
export function ConsentReader({ text, onClose }: { text: ConsentText; onClose: () => void }) {
  return <LegalReader document={TEXTS[text]} onClose={onClose} />;
}
