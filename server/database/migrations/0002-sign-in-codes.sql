CREATE TABLE sign_in_codes (
  id TEXT PRIMARY KEY,
  phone TEXT NOT NULL,
  device_id TEXT NOT NULL REFERENCES devices (id),
  network TEXT NOT NULL,
  code_hash TEXT NOT NULL,
  sent_at INTEGER NOT NULL,
  wrong_tries INTEGER NOT NULL DEFAULT 0,
  -- What the device was told when its code was accepted, for the case that it asks again.
  answer TEXT
) STRICT;

CREATE INDEX sign_in_codes_by_phone ON sign_in_codes (phone, sent_at);
CREATE INDEX sign_in_codes_by_network ON sign_in_codes (network, sent_at);
CREATE INDEX sign_in_codes_by_time ON sign_in_codes (sent_at);
