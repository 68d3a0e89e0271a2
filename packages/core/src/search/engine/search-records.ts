/** Records of the index in the server's format. Additional fields are kept and returned in results. */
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

/** Search parameters, with the same names as in the server's API. */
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
  /** The comment from which the result shows an excerpt. */
  snippetCommentId?: string | undefined
}
