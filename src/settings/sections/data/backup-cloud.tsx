export { CloudBackupSection as Section } from "@/sync/backup/cloud-backup-section";
