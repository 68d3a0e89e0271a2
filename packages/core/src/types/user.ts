/** The signed-in account. */
export interface User {
  id: string
  email: string
  name: string
  avatar_url?: string | null
  /** What others and agents should know about the person. */
  profile_description?: string | null
  language?: string | null
  /** An IANA zone name. Empty follows the device. */
  timezone?: string | null
  created_at?: string
  has_password?: boolean
  onboarding_questionnaire?: Record<string, unknown> | null
  onboarded_at?: string | null
  /** Absent where the server can't store it, null before the first dismissal. */
  whats_new_seen_version?: string | null
  /** Absent where the server can't count, which switches the star prompt off. */
  star_prompt_shown_count?: number
  star_prompt_last_shown_at?: string | null
  star_prompt_starred_at?: string | null
  dingtalk_bound?: boolean
}

/** A token for scripts and tools. The token itself is told once, in the answer to its creation. */
export interface PersonalAccessToken {
  id: string
  name: string
  token_prefix: string
  created_at: string
  last_used_at?: string | null
  expires_at?: string | null
}
