CREATE TABLE versions (
  id INTEGER PRIMARY KEY,
  build INTEGER NOT NULL,
  min_supported INTEGER,
  name TEXT NOT NULL,
  notes TEXT,
  download_url TEXT,
  published_at INTEGER NOT NULL
) STRICT;

CREATE TABLE messages (
  id INTEGER PRIMARY KEY,
  title TEXT NOT NULL,
  body TEXT NOT NULL,
  severity TEXT NOT NULL,
  -- The account whose feedback this answers; a message without one is for everybody.
  account_id TEXT REFERENCES accounts (id),
  published_at INTEGER NOT NULL
) STRICT;

CREATE TABLE message_reads (
  account_id TEXT NOT NULL REFERENCES accounts (id),
  message_id INTEGER NOT NULL REFERENCES messages (id),
  read_at INTEGER NOT NULL,
  PRIMARY KEY (account_id, message_id)
) STRICT, WITHOUT ROWID;

-- The newest message that the device has been given.
ALTER TABLE devices ADD COLUMN newest_message INTEGER NOT NULL DEFAULT 0;
