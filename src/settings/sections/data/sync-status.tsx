export { SyncStatusSection as Section } from "@/sync/account/sync-status-section";
