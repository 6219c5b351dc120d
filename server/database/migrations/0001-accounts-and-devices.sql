-- Times are milliseconds since 1970.

CREATE TABLE accounts (
  id TEXT PRIMARY KEY,
  phone TEXT UNIQUE,
  teacher_name TEXT,
  created_at INTEGER NOT NULL
) STRICT;

CREATE TABLE devices (
  id TEXT PRIMARY KEY,
  account_id TEXT NOT NULL REFERENCES accounts (id),
  token_hash TEXT NOT NULL UNIQUE,
  platform TEXT NOT NULL,
  app_version TEXT NOT NULL,
  created_at INTEGER NOT NULL,
  last_seen_at INTEGER NOT NULL,
  revoked_at INTEGER
) STRICT;

CREATE INDEX devices_by_account ON devices (account_id);
