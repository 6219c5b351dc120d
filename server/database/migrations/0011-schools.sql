-- What the offices of schools have sent in, one set of classes and students for each school year.

CREATE TABLE schools (
  id TEXT PRIMARY KEY,
  name TEXT NOT NULL,
  -- The Jalali year in which the newest school year began. The classes of earlier ones are archived.
  year INTEGER NOT NULL,
  -- The last number that a change was given.
  seq INTEGER NOT NULL
) STRICT;

CREATE TABLE school_classes (
  id TEXT PRIMARY KEY,
  school_id TEXT NOT NULL REFERENCES schools (id),
  year INTEGER NOT NULL,
  -- The office's own.
  code TEXT NOT NULL,
  name TEXT NOT NULL,
  grade INTEGER NOT NULL,
  branch TEXT,
  -- Null when the office sends none.
  timetable TEXT,
  seals_school_file INTEGER NOT NULL,
  is_listed INTEGER NOT NULL,
  seq INTEGER NOT NULL,
  UNIQUE (school_id, year, code)
) STRICT;

CREATE TABLE school_students (
  id TEXT PRIMARY KEY,
  school_id TEXT NOT NULL REFERENCES schools (id),
  year INTEGER NOT NULL,
  -- One-way traces. The office's own number is one too: many offices take the national code for it.
  number_trace TEXT NOT NULL,
  code_trace TEXT,
  content TEXT NOT NULL,
  -- Encrypted, as in sync_rows.
  secrets TEXT NOT NULL,
  UNIQUE (school_id, year, number_trace)
) STRICT;

CREATE TABLE school_places (
  class_id TEXT NOT NULL REFERENCES school_classes (id),
  student_id TEXT NOT NULL REFERENCES school_students (id),
  -- "here", "moved" to another class of the school, or "left".
  state TEXT NOT NULL,
  seq INTEGER NOT NULL,
  PRIMARY KEY (class_id, student_id)
) STRICT, WITHOUT ROWID;

CREATE UNIQUE INDEX school_places_by_seq ON school_places (class_id, seq);
CREATE INDEX school_places_by_student ON school_places (student_id);

-- One for each teacher of a class. Once accepted, it is the link between that class and the teacher's classroom.
CREATE TABLE school_offers (
  id TEXT PRIMARY KEY,
  class_id TEXT NOT NULL REFERENCES school_classes (id),
  phone TEXT NOT NULL,
  -- Empty for the teacher of the whole class.
  subject_ids TEXT NOT NULL,
  is_listed INTEGER NOT NULL,
  created_at INTEGER NOT NULL,
  -- Null, "accepted", "declined", or "left" by the teacher; the rest belongs to it.
  answer TEXT,
  answered_at INTEGER,
  account_id TEXT REFERENCES accounts (id),
  device_id TEXT REFERENCES devices (id),
  link_id TEXT UNIQUE,
  classroom_id TEXT,
  UNIQUE (class_id, phone)
) STRICT;

CREATE INDEX school_offers_by_phone ON school_offers (phone);
CREATE INDEX school_offers_by_account ON school_offers (account_id);

-- Under which person id an account has a student of the school, over all school years.
CREATE TABLE school_persons (
  account_id TEXT NOT NULL REFERENCES accounts (id),
  school_id TEXT NOT NULL REFERENCES schools (id),
  number_trace TEXT NOT NULL,
  person_id TEXT NOT NULL,
  PRIMARY KEY (account_id, school_id, number_trace)
) STRICT, WITHOUT ROWID;

-- Every choice that a teacher has made about what the school may see. The last one for a link counts.
CREATE TABLE school_consents (
  id INTEGER PRIMARY KEY,
  school_id TEXT NOT NULL REFERENCES schools (id),
  link_id TEXT NOT NULL,
  account_id TEXT NOT NULL REFERENCES accounts (id),
  device_id TEXT NOT NULL REFERENCES devices (id),
  chosen_at INTEGER NOT NULL,
  -- The version of the text that she has agreed to.
  consent_text INTEGER NOT NULL,
  scope TEXT NOT NULL
) STRICT;

CREATE INDEX school_consents_by_link ON school_consents (link_id);
