/** The signed-in account. */
export interface User {
  id: string
  email: string
  name: string
  avatar_url?: string | null
  /** A self-description for other members and agents. */
  profile_description?: string | null
  language?: string | null
  /** An IANA time zone. Empty to use the system's. */
  timezone?: string | null
  created_at?: string
  has_password?: boolean
  onboarding_questionnaire?: Record<string, unknown> | null
  onboarded_at?: string | null
  /** Absent if the server doesn't support it. Null before the first dismissal. */
  whats_new_seen_version?: string | null
  /** Absent if the server can't count showings. The star prompt is then disabled. */
  star_prompt_shown_count?: number
  star_prompt_last_shown_at?: string | null
  star_prompt_starred_at?: string | null
  dingtalk_bound?: boolean
}

/** An access token for scripts and tools. Only the response of its creation contains the token itself. */
export interface PersonalAccessToken {
  id: string
  name: string
  token_prefix: string
  created_at: string
  last_used_at?: string | null
  expires_at?: string | null
}
