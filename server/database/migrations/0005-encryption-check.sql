-- One row: a known text, encrypted with the key that this database's secrets were written with.
CREATE TABLE encryption_check (secret TEXT NOT NULL) STRICT;
