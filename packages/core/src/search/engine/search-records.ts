/** The records of the index, as the server sends them. They carry more fields, which result rows pass on. */
export interface IndexedIssue {
  id: string
  number: number
  status: string
  status_category?: string | null
  title: string
  description?: string | null
  search_updated_at?: string | null
  updated_at: string
}

export interface IndexedComment {
  id: string
  issue_id: string
  content: string
  created_at: string
}

export interface IndexedProject {
  id: string
  status: string
  archived_at?: string | null
  title: string
  description?: string | null
  search_updated_at?: string | null
  updated_at: string
}

export interface IndexRecords {
  issues: readonly IndexedIssue[]
  comments: readonly IndexedComment[]
  projects: readonly IndexedProject[]
}

/** What a page asks for. The names are those of the server's search. */
export interface IndexSearchParams {
  q: string
  limit?: number | undefined
  offset?: number | undefined
  include_closed?: boolean | undefined
  include_archived?: boolean | undefined
}

export interface SearchHit {
  id: string
  matchSource: 'title' | 'description' | 'comment'
  /** The comment to quote. */
  snippetCommentId?: string | undefined
}
