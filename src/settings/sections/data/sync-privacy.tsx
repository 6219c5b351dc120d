export { SyncPrivacySection as Section } from "@/sync/account/sync-privacy-section";
