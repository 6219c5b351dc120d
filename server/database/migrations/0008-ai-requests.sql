-- Which device was given a text, or why not. Neither what it asked nor what the model wrote.
CREATE TABLE ai_requests (
  id INTEGER PRIMARY KEY,
  device_id TEXT NOT NULL REFERENCES devices (id),
  -- The device's own name for the request.
  key TEXT NOT NULL,
  asked_at INTEGER NOT NULL,
  -- In Tehran, like 2026-10-10.
  day TEXT NOT NULL,
  -- "written", or the code of the refusal. Null while the model writes.
  outcome TEXT
) STRICT;

CREATE INDEX ai_requests_by_day ON ai_requests (day, device_id);
