import type { User } from '../types/user.ts'

const DAY_MS = 24 * 60 * 60 * 1000
const MOST_SHOWINGS = 2

/**
 * Whether the user may be asked to star the repository: rarely, and never in their first days. The practice server
 * applies the same rule. `now` is in milliseconds.
 */
export function starPromptDue(user: User | null | undefined, now: number): boolean {
  if (!user || user.star_prompt_starred_at) return false
  const { star_prompt_shown_count: shown, star_prompt_last_shown_at: lastShown, created_at = '' } = user
  // Without the server's count, the prompt could appear again and again.
  if (shown === undefined || shown >= MOST_SHOWINGS) return false
  const isPast = (time: string, days: number) => now - Date.parse(time) >= days * DAY_MS
  return isPast(created_at, 3) && (!lastShown || isPast(lastShown, 30))
}
