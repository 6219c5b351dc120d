import { AccountDeletionSection } from "@/sync/account/leaving/account-deletion-section";

export const Section = () => <AccountDeletionSection />;
