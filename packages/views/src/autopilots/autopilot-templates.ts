/*
 * Holds the fixed list of ready-made autopilots that a person can start from. An entry carries its
 * id, icon, prompt and schedule, while its title and summary are looked up in the translations by
 * that id. A schedule here is just a time and days: a time zone and `raw` have to be added before
 * it is a full config that can be turned into cron.
 */
import type { AtTime, ScheduleDays } from '@quorvel/core/schedules/schedule-config.ts'
import { Bug, ChartColumn, FileSearch, GitPullRequest, Newspaper, ShieldCheck, type LucideIcon } from 'lucide-react'

/**
 * Days are numbered from Monday as 1, so 1 to 5 reads "Monday to Friday". Two templates share this
 * one object, so changing it in place would change both.
 */
export const WEEKDAYS: ScheduleDays = { kind: 'weekly', daysOfWeek: [1, 2, 3, 4, 5] }
/**
 * Three templates share this object, so treat it as read-only too.
 */
export const MONDAY: ScheduleDays = { kind: 'weekly', daysOfWeek: [1] }

export interface AutopilotTemplate {
  /**
   * The template's id. It is also the key of its title and summary in the translations, under `templates` in
   * "autopilots".
   */
  id: string
  /** The instructions for the agent. They are in English for all languages, like all built-in prompts. */
  prompt: string
  /**
   * The component itself rather than a rendered element, so whoever shows the template sets its
   * size and style.
   */
  icon: LucideIcon
  /**
   * Carries no time zone, because the same template serves people in different places. With "UTC"
   * added, the 17:00 and `MONDAY` of `weekly_progress` read "At 17:00 · Monday".
   */
  schedule: { time: AtTime; days: ScheduleDays }
}

/**
 * Builds the `kind: 'at'` form of a time from 24-hour "HH:MM" text, such as '09:00' or '17:00'.
 * The hours have two digits in all entries; a new one should keep to that, since the test compares
 * the text after a trip through cron.
 */
const at = (time: string): AtTime => ({ kind: 'at', time })

/** Templates for new autopilots. */
export const AUTOPILOT_TEMPLATES: readonly AutopilotTemplate[] = [
  {
    id: 'daily_news',
    icon: Newspaper,
    schedule: { time: at('09:00'), days: { kind: 'every' } },
    prompt: `1. Search the web for news and announcements that were published today. Ignore anything older.
2. Keep only topics that matter to this workspace's team and its industry.
3. Summarize each item with its title, its source and the key takeaways.
4. Put all summaries together into one digest.
5. Post the digest as a comment on this autopilot's issue, and mention every member of the workspace.`,
  },
  {
    id: 'pr_review',
    icon: GitPullRequest,
    schedule: { time: at('10:00'), days: WEEKDAYS },
    prompt: `1. List all open pull requests of the repository.
2. Pick those that have been open for more than 24 hours without a review.
3. For each of them, note the author, its age and a summary in one line.
4. Post a comment on this issue that lists them with links.
5. Mention the members of the workspace's team in it, to remind them to review.`,
  },
  {
    id: 'bug_triage',
    icon: Bug,
    schedule: { time: at('09:00'), days: WEEKDAYS },
    prompt: `1. List all issues in the backlog that have no priority yet.
2. Read the description of each one, with its attached logs and screenshots.
3. Rate its severity as critical, high, medium or low, by how many users it affects and how badly.
4. Set the issue's priority to match.
5. Add a comment to the issue with your reasoning and the next steps you suggest.`,
  },
  {
    id: 'weekly_progress',
    icon: ChartColumn,
    schedule: { time: at('17:00'), days: MONDAY },
    prompt: `1. Gather all issues that were completed (status "done") in the past 7 days.
2. Gather all issues that are in progress.
3. Find the issues that are blocked, and what blocks each of them.
4. Work out how many issues were closed, how many were opened, and the net change.
5. Write a weekly report with the sections Completed, In Progress, Blocked and Metrics.
6. Post the report as a comment on this issue.`,
  },
  {
    id: 'dependency_audit',
    icon: ShieldCheck,
    schedule: { time: at('08:00'), days: MONDAY },
    prompt: `1. Run the dependency audit tools that the project uses.
2. Find all packages with known security vulnerabilities.
3. List the packages that are more than 2 major versions behind.
4. For each finding, note its severity, the package and the recommended fix.
5. Post a comment on this issue that sums up the findings as a list of actions.`,
  },
  {
    id: 'documentation_check',
    icon: FileSearch,
    schedule: { time: at('14:00'), days: MONDAY },
    prompt: `1. List the code changes that were merged in the past 7 days, from the version history.
2. For each significant change, check whether its documentation was updated too.
3. Find new interfaces, configuration options and features that have no documentation.
4. List the gaps with file paths and a suggestion for what to write.
5. Post the findings as a comment on this issue.`,
  },
]
