-- Kept for good: a phone may still hold yesterday's address.
CREATE TABLE content_files (
  checksum TEXT PRIMARY KEY,
  gzipped BLOB NOT NULL
) STRICT;

CREATE TABLE content_grades (
  grade INTEGER PRIMARY KEY,
  index_checksum TEXT NOT NULL REFERENCES content_files (checksum),
  -- 1 once an operator has published the grade: the plans that come with the server then stay away.
  by_operator INTEGER NOT NULL
) STRICT;

CREATE TABLE content_sections (
  grade INTEGER NOT NULL,
  section INTEGER NOT NULL,
  version INTEGER NOT NULL,
  -- Of the plans without their order, which alone makes no new version.
  plans_checksum TEXT NOT NULL,
  checksum TEXT NOT NULL REFERENCES content_files (checksum),
  topic_count INTEGER NOT NULL,
  size_bytes INTEGER NOT NULL,
  -- 0 when the grade no longer has it. The row stays, for its version may never come back.
  is_offered INTEGER NOT NULL,
  PRIMARY KEY (grade, section)
) STRICT;
