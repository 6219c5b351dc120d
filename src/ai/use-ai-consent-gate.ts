import { useRef, useState } from "react";
import { repositories } from "@/store/repositories/repositories";

/** Asks for the teacher's consent when a request was refused for want of it, and then sends the request again. */
export function useAiConsentGate() {
  const [isOpen, setIsOpen] = useState(false);
  const retry = useRef<() => unknown>(undefined);

  return {
    isOpen,

    /** True when the error is being dealt with; any other error is the caller's to show. */
    handleAiError(code: string, again: () => unknown): boolean {
      if (code !== "consent_required") return false;
      retry.current = again;
      setIsOpen(true);
      return true;
    },

    async confirm(): Promise<void> {
      await repositories.appSettings.patch({ aiSensitiveDataConsent: true });
      setIsOpen(false);
      const again = retry.current;
      retry.current = undefined;
      await again?.();
    },

    close(): void {
      retry.current = undefined;
      setIsOpen(false);
    },
  };
}
