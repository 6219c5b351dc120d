-- The containers lie as files in the data folder, named by their ids.
CREATE TABLE backups (
  id TEXT PRIMARY KEY,
  account_id TEXT NOT NULL REFERENCES accounts (id),
  size_bytes INTEGER NOT NULL,
  schema_version INTEGER NOT NULL,
  app_version TEXT NOT NULL,
  entity_counts TEXT NOT NULL,
  -- What the device encrypts the container with, itself encrypted.
  encryption_key TEXT NOT NULL,
  created_at INTEGER NOT NULL,
  -- Both once the whole container has come.
  checksum TEXT,
  committed_at INTEGER
) STRICT;

CREATE INDEX backups_by_account ON backups (account_id, committed_at);

-- For a while, whoever has the key may send the container, or fetch it once it is whole.
CREATE TABLE backup_keys (
  key_hash TEXT PRIMARY KEY,
  backup_id TEXT NOT NULL REFERENCES backups (id),
  expires_at INTEGER NOT NULL
) STRICT, WITHOUT ROWID;

CREATE INDEX backup_keys_by_backup ON backup_keys (backup_id);

-- Backups that are gone, but for their files.
CREATE TABLE forgotten_backups (id TEXT PRIMARY KEY) STRICT, WITHOUT ROWID;
