/** The signed-in account. */
export interface User {
  id: string
  email: string
  name: string
  avatar_url?: string | null
  language?: string | null
  timezone?: string | null
  created_at?: string
  has_password?: boolean
  onboarding_questionnaire?: Record<string, unknown> | null
  whats_new_seen_version?: string | null
}
