-- What stays of an account that its teacher has deleted tells her other devices so.
ALTER TABLE accounts ADD COLUMN deleted_at INTEGER;

CREATE TABLE sync_accounts (
  account_id TEXT PRIMARY KEY REFERENCES accounts (id),
  -- The last number given. It never starts again.
  seq INTEGER NOT NULL DEFAULT 0,
  -- Another text tells the devices that other data are here now.
  gen TEXT NOT NULL,
  withdrawn_at INTEGER
) STRICT;

CREATE TABLE sync_notices (
  account_id TEXT NOT NULL REFERENCES accounts (id),
  version TEXT NOT NULL,
  device_id TEXT NOT NULL REFERENCES devices (id),
  accepted_at INTEGER NOT NULL,
  PRIMARY KEY (account_id, version, device_id)
) STRICT, WITHOUT ROWID;

-- The newest state of each row and sheet, deletions too.
CREATE TABLE sync_rows (
  account_id TEXT NOT NULL REFERENCES accounts (id),
  entity TEXT NOT NULL,
  id TEXT NOT NULL,
  seq INTEGER NOT NULL,
  is_live INTEGER NOT NULL,
  content TEXT NOT NULL,
  -- Fields that are kept encrypted and apart from the others.
  secrets TEXT,
  PRIMARY KEY (account_id, entity, id)
) STRICT;

CREATE UNIQUE INDEX sync_rows_by_seq ON sync_rows (account_id, seq);

-- What a device was told about a batch, encrypted, for the case that it asks again.
CREATE TABLE sync_answers (
  account_id TEXT NOT NULL REFERENCES accounts (id),
  batch_id TEXT NOT NULL,
  answered_at INTEGER NOT NULL,
  answer TEXT NOT NULL,
  PRIMARY KEY (account_id, batch_id)
) STRICT;

CREATE INDEX sync_answers_by_time ON sync_answers (answered_at);
