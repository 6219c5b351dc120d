CREATE INDEX feedback_by_time ON feedback (received_at);
