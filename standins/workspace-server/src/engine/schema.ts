/**
 * Data that needs fast queries has its own tables and indexes. Everything else is stored as JSON documents in
 * `records`, and relations between records in `links`, so most new features need no table.
 */
export const schemaVersion = 8

export const schema = `
CREATE TABLE records (
  id TEXT PRIMARY KEY, kind TEXT NOT NULL, workspace_id TEXT, parent_id TEXT, owner_id TEXT,
  position REAL NOT NULL DEFAULT 0, archived_at TEXT,
  revision INTEGER NOT NULL, created_at TEXT NOT NULL, updated_at TEXT NOT NULL, document TEXT NOT NULL
);
CREATE INDEX records_place ON records (kind, workspace_id, parent_id, position);
CREATE INDEX records_owner ON records (kind, owner_id);

CREATE TABLE links (
  kind TEXT NOT NULL, from_id TEXT NOT NULL, to_id TEXT NOT NULL,
  position REAL NOT NULL DEFAULT 0, created_at TEXT NOT NULL, document TEXT NOT NULL DEFAULT '{}',
  PRIMARY KEY (kind, from_id, to_id)
) WITHOUT ROWID;
CREATE INDEX links_back ON links (kind, to_id);

CREATE TABLE sessions (
  id TEXT PRIMARY KEY, user_id TEXT NOT NULL, kind TEXT NOT NULL, created_at TEXT NOT NULL, expires_at TEXT, last_used_at TEXT
);
CREATE TABLE secrets (name TEXT PRIMARY KEY, value TEXT NOT NULL);

CREATE TABLE counters (name TEXT PRIMARY KEY, value INTEGER NOT NULL) WITHOUT ROWID;
-- Identifies this database. A recreated one can contain the same record ids.
INSERT INTO counters (name, value) VALUES ('database', abs(random() / 1024));

CREATE TABLE issues (
  seq INTEGER PRIMARY KEY, id TEXT NOT NULL UNIQUE, workspace_id TEXT NOT NULL, number INTEGER NOT NULL,
  title TEXT NOT NULL, description TEXT,
  status TEXT NOT NULL, status_category TEXT NOT NULL, priority TEXT NOT NULL, priority_rank INTEGER NOT NULL,
  assignee_type TEXT, assignee_id TEXT, creator_type TEXT NOT NULL, creator_id TEXT NOT NULL, requester_id TEXT,
  project_id TEXT, parent_issue_id TEXT, stage INTEGER, position REAL NOT NULL,
  start_date TEXT, due_date TEXT, metadata TEXT NOT NULL, properties TEXT NOT NULL,
  duplicate_of_id TEXT, status_before_duplicate TEXT, blocked_count INTEGER NOT NULL,
  revision INTEGER NOT NULL, created_at TEXT NOT NULL, updated_at TEXT NOT NULL, last_activity_at TEXT NOT NULL,
  UNIQUE (workspace_id, number)
);
CREATE INDEX issues_status_updated ON issues (workspace_id, status, updated_at, id);
CREATE INDEX issues_status_position ON issues (workspace_id, status, position, id);
CREATE INDEX issues_updated ON issues (workspace_id, updated_at, id);
CREATE INDEX issues_position ON issues (workspace_id, position, id);
CREATE INDEX issues_priority ON issues (workspace_id, priority, position, id);
CREATE INDEX issues_creator ON issues (workspace_id, creator_type, creator_id, position, id);
CREATE INDEX issues_assignee ON issues (workspace_id, assignee_type, assignee_id, status);
CREATE INDEX issues_project ON issues (workspace_id, project_id, status);
CREATE INDEX issues_progress ON issues (project_id, status_category);
CREATE INDEX issues_parent ON issues (parent_issue_id, status_category, workspace_id);
CREATE INDEX issues_duplicate ON issues (duplicate_of_id) WHERE duplicate_of_id IS NOT NULL;

-- Needed by exports that started before an issue was deleted.
CREATE TABLE deleted_issues AS SELECT * FROM issues WHERE FALSE;

CREATE TABLE issue_labels (label_id TEXT NOT NULL, issue_id TEXT NOT NULL, PRIMARY KEY (label_id, issue_id)) WITHOUT ROWID;
CREATE INDEX issue_labels_back ON issue_labels (issue_id);
CREATE TABLE issue_blockers (issue_id TEXT NOT NULL, blocker_id TEXT NOT NULL, PRIMARY KEY (issue_id, blocker_id)) WITHOUT ROWID;
CREATE INDEX issue_blockers_back ON issue_blockers (blocker_id);
CREATE TABLE issue_subscribers (
  issue_id TEXT NOT NULL, user_type TEXT NOT NULL, user_id TEXT NOT NULL, reason TEXT NOT NULL, created_at TEXT NOT NULL,
  PRIMARY KEY (issue_id, user_type, user_id)
) WITHOUT ROWID;
CREATE INDEX issue_subscribers_back ON issue_subscribers (user_id);
-- The texts are stored in lower case, because SQLite only converts ASCII letters. Trigrams also find parts of words, which Chinese,
-- Japanese and Korean need.
CREATE VIRTUAL TABLE issue_texts USING fts5 (title, description, tokenize = 'trigram');
CREATE VIRTUAL TABLE comment_texts USING fts5 (content, tokenize = 'trigram');

CREATE TABLE comments (
  seq INTEGER PRIMARY KEY, id TEXT NOT NULL UNIQUE, workspace_id TEXT NOT NULL, issue_id TEXT NOT NULL, parent_id TEXT, type TEXT NOT NULL,
  author_type TEXT NOT NULL, author_id TEXT NOT NULL, content TEXT NOT NULL, source_task_id TEXT,
  resolved_at TEXT, resolved_by_type TEXT, resolved_by_id TEXT, deleted_at TEXT,
  revision INTEGER NOT NULL, created_at TEXT NOT NULL, updated_at TEXT NOT NULL
);
CREATE INDEX comments_issue ON comments (issue_id, created_at);
CREATE INDEX comments_parent ON comments (parent_id);
CREATE TABLE activities (
  id TEXT PRIMARY KEY, workspace_id TEXT NOT NULL, issue_id TEXT NOT NULL, actor_type TEXT NOT NULL, actor_id TEXT NOT NULL,
  action TEXT NOT NULL, details TEXT NOT NULL, created_at TEXT NOT NULL
);
CREATE INDEX activities_issue ON activities (issue_id, created_at);
CREATE TABLE reactions (
  id TEXT PRIMARY KEY, subject_id TEXT NOT NULL, actor_type TEXT NOT NULL, actor_id TEXT NOT NULL, emoji TEXT NOT NULL,
  created_at TEXT NOT NULL, UNIQUE (subject_id, actor_type, actor_id, emoji)
);

CREATE TABLE files (
  id TEXT PRIMARY KEY, workspace_id TEXT NOT NULL, owner_id TEXT NOT NULL, issue_id TEXT, comment_id TEXT, chat_session_id TEXT,
  filename TEXT NOT NULL, content_type TEXT NOT NULL, size_bytes INTEGER NOT NULL, created_at TEXT NOT NULL, bytes BLOB NOT NULL
);
CREATE INDEX files_issue ON files (issue_id);
CREATE INDEX files_comment ON files (comment_id);

CREATE TABLE inbox (
  id TEXT PRIMARY KEY, workspace_id TEXT NOT NULL, user_id TEXT NOT NULL, type TEXT NOT NULL, issue_id TEXT,
  actor_type TEXT, actor_id TEXT, title TEXT NOT NULL, body TEXT, details TEXT NOT NULL,
  read INTEGER NOT NULL, archived_at TEXT, snoozed_until TEXT, snoozed_at TEXT, created_at TEXT NOT NULL
);
CREATE INDEX inbox_user ON inbox (user_id, workspace_id, archived_at, created_at);
CREATE INDEX inbox_issue ON inbox (issue_id, user_id);
CREATE TABLE issue_unread (
  user_id TEXT NOT NULL, issue_id TEXT NOT NULL, outcome TEXT NOT NULL, agent_id TEXT, task_id TEXT, comment_id TEXT,
  created_at TEXT NOT NULL, PRIMARY KEY (user_id, issue_id)
) WITHOUT ROWID;

CREATE TABLE tasks (
  id TEXT PRIMARY KEY, workspace_id TEXT NOT NULL, agent_id TEXT NOT NULL, runtime_id TEXT, issue_id TEXT, chat_session_id TEXT,
  status TEXT NOT NULL, created_at TEXT NOT NULL, dispatched_at TEXT, started_at TEXT, completed_at TEXT, document TEXT NOT NULL,
  step INTEGER NOT NULL DEFAULT 0, next_at TEXT
);
CREATE INDEX tasks_issue ON tasks (issue_id, created_at);
CREATE INDEX tasks_agent ON tasks (agent_id, created_at);
CREATE INDEX tasks_open ON tasks (workspace_id, status) WHERE status NOT IN ('completed', 'failed', 'cancelled');
CREATE INDEX tasks_next ON tasks (next_at) WHERE next_at IS NOT NULL;
CREATE TABLE task_messages (
  task_id TEXT NOT NULL, seq INTEGER NOT NULL, document TEXT NOT NULL, PRIMARY KEY (task_id, seq)
) WITHOUT ROWID;

CREATE TABLE changes (
  seq INTEGER PRIMARY KEY AUTOINCREMENT, workspace_id TEXT NOT NULL, kind TEXT NOT NULL, record_id TEXT NOT NULL,
  deleted INTEGER NOT NULL, UNIQUE (kind, record_id)
);
CREATE INDEX changes_workspace ON changes (workspace_id, seq);
`
