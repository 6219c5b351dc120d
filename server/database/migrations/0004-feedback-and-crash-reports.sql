CREATE TABLE feedback (
  id INTEGER PRIMARY KEY,
  account_id TEXT REFERENCES accounts (id),
  kind TEXT NOT NULL,
  message TEXT NOT NULL,
  context TEXT NOT NULL,
  platform TEXT NOT NULL,
  app_version TEXT NOT NULL,
  received_at INTEGER NOT NULL
) STRICT;

CREATE TABLE crash_reports (
  id INTEGER PRIMARY KEY,
  device_id TEXT REFERENCES devices (id),
  kind TEXT NOT NULL,
  name TEXT NOT NULL,
  message TEXT NOT NULL,
  stack TEXT NOT NULL,
  context TEXT NOT NULL,
  platform TEXT NOT NULL,
  app_version TEXT NOT NULL,
  version_code INTEGER,
  -- As the device wrote it.
  occurred_at TEXT NOT NULL,
  received_at INTEGER NOT NULL
) STRICT;

CREATE INDEX crash_reports_by_moment ON crash_reports (occurred_at);
