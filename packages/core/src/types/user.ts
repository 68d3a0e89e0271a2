/** The signed-in account. */
export interface User {
  id: string
  email: string
  name: string
  avatar_url?: string | null
  /** A self-description for other members and agents. */
  profile_description?: string | null
  language?: string | null
  /** An IANA time zone such as "Europe/Berlin". If it is empty, the system's time zone is used. */
  timezone?: string | null
  created_at?: string
  has_password?: boolean
  onboarding_questionnaire?: Record<string, unknown> | null
  onboarded_at?: string | null
  /**
   * The latest version whose release notes the user has dismissed. Null if there is none, absent if the server doesn't
   * store it.
   */
  whats_new_seen_version?: string | null
  /** How often the star prompt was shown. If it is absent, the server can't count, and the prompt is disabled. */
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
