-- When an account is deleted, its texts by AI still count for the day, without telling whose they were.
CREATE TABLE counted_ai_requests (
  id INTEGER PRIMARY KEY,
  device_id TEXT REFERENCES devices (id),
  -- The device's own name for the request.
  key TEXT NOT NULL,
  asked_at INTEGER NOT NULL,
  -- In Tehran, like 2026-10-10.
  day TEXT NOT NULL,
  -- "written", or the code of the refusal. Null while the model writes.
  outcome TEXT
) STRICT;
INSERT INTO counted_ai_requests SELECT id, device_id, key, asked_at, day, outcome FROM ai_requests;
DROP TABLE ai_requests;
ALTER TABLE counted_ai_requests RENAME TO ai_requests;
CREATE INDEX ai_requests_by_day ON ai_requests (day, device_id);

-- Left behind by devices that have signed in to the account of a phone number.
UPDATE accounts SET teacher_name = NULL WHERE phone IS NULL AND id NOT IN (SELECT account_id FROM devices);
