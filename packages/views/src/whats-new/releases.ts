/*
 * Holds the list of releases with their highlights, and the rules for what a user gets to see of
 * it. `visibleReleases` first drops what the server doesn't have yet, and its result goes to
 * `unreadReleases`, which compares it with the user's mark or, without one, the day of the
 * sign-up. Both keep the order of their input, and callers rely on the newest release being first.
 * The remaining functions turn a release or highlight into texts and addresses.
 */
import type { Lookup } from '@quorvel/core/lib/use-t.ts'
import { compareVersions, parseVersion } from '@quorvel/core/lib/version.ts'
import type { WorkspacePaths } from '@quorvel/core/paths/workspace-paths.ts'
import { parseReleaseVersion } from '@quorvel/core/runtimes/cli-version.ts'
import type { User } from '@quorvel/core/types/user.ts'
import {
  AlarmClock,
  CornerDownRight,
  Folders,
  Inbox,
  Keyboard,
  LayoutDashboard,
  MessageSquareQuote,
  MessagesSquare,
  MonitorPlay,
  Mic,
  Moon,
  Palette,
  Search,
  Users,
  type LucideIcon,
} from 'lucide-react'
import { themeGuideUrl } from '../appearance/theme-guide.ts'
import {
  ANNOTATIONS_HERO,
  CHAT_STEERING_HERO,
  CHAT_WAKEUP_HERO,
  ENVIRONMENTS_HERO,
  INBOX_TABS_HERO,
  INBOX_TRIAGE_HERO,
  PROJECT_FOLDERS_HERO,
  PROJECT_OVERVIEW_HERO,
  QUICK_SWITCH_HERO,
  SNOOZE_HERO,
  THEMES_HERO,
  VOICE_HERO,
  WEIXIN_HERO,
  type Hero,
} from './pictures/heroes.ts'

/**
 * What the button of a highlight does. Targets are functions because the language and the
 * workspace's paths are known only when the highlight is rendered or clicked.
 */
export type HighlightAction =
  | { kind: 'external'; href: (locale: string) => string }
  | { kind: 'command-palette' }
  | { kind: 'page'; to: (paths: WorkspacePaths) => string }

/**
 * A highlight without an action gets no button in the panel.
 */
export interface Highlight {
  /** Key of its texts in `layout/whats-new.json`. */
  id: string
  icon: LucideIcon
  action?: HighlightAction
  /** The card deck shows only highlights with an illustration. */
  hero?: Hero
}

export interface Release {
  /**
   * Without a leading "v", which `versionLabel` adds. It also serves as the React key and as the
   * mark of what was seen, so it must be unique.
   */
  version: string
  /** YYYY-MM-DD */
  date: string
  highlights: readonly Highlight[]
}

const page = (to: (paths: WorkspacePaths) => string): HighlightAction => ({ kind: 'page', to })

const channelSettings = (paths: WorkspacePaths) => `${paths.settings()}?tab=channels`

/** Newest first. */
export const WHATS_NEW_RELEASES: readonly Release[] = [
  {
    version: '0.3.0',
    date: '2026-12-21',
    highlights: [
      { id: 'environments', icon: MonitorPlay, hero: ENVIRONMENTS_HERO, action: page((paths) => paths.issues()) },
      { id: 'steering', icon: CornerDownRight, hero: CHAT_STEERING_HERO, action: page((paths) => paths.chat()) },
      { id: 'notes', icon: MessageSquareQuote, hero: ANNOTATIONS_HERO },
      { id: 'weixin', icon: MessagesSquare, hero: WEIXIN_HERO, action: page(channelSettings) },
      { id: 'dictation', icon: Mic, hero: VOICE_HERO },
      { id: 'triage', icon: Keyboard, hero: INBOX_TRIAGE_HERO, action: page((paths) => paths.inbox()) },
      { id: 'palette', icon: Search, action: { kind: 'command-palette' } },
    ],
  },
  {
    version: '0.2.0',
    date: '2026-11-30',
    highlights: [
      { id: 'themes', icon: Palette, hero: THEMES_HERO, action: { kind: 'external', href: themeGuideUrl } },
      { id: 'chat_wakeups', icon: AlarmClock, hero: CHAT_WAKEUP_HERO, action: page((paths) => paths.chat()) },
      { id: 'snooze', icon: Moon, hero: SNOOZE_HERO, action: page((paths) => paths.inbox()) },
      { id: 'folders', icon: Folders, hero: PROJECT_FOLDERS_HERO, action: page((paths) => paths.projects()) },
    ],
  },
  {
    version: '0.1.0',
    date: '2026-11-02',
    highlights: [
      { id: 'inbox_tabs', icon: Inbox, hero: INBOX_TABS_HERO, action: page((paths) => paths.inbox()) },
      { id: 'overview', icon: LayoutDashboard, hero: PROJECT_OVERVIEW_HERO, action: page((paths) => paths.projects()) },
      { id: 'created_by', icon: Users, hero: QUICK_SWITCH_HERO },
    ],
  },
]

/** Leaves out releases that are newer than the server. All are visible while the server's version is unknown. */
export function visibleReleases(releases: readonly Release[], serverVersion: string): readonly Release[] {
  // Gives nothing for text that isn't a plain release, such as "unknown" or "1.10.0-3-gab12cd3",
  // and then the whole list is returned.
  const newest = parseReleaseVersion(serverVersion)
  if (!newest) return releases
  return releases.filter(({ version }) => {
    const parsed = parseVersion(version)
    // A release whose own version can't be parsed stays visible, whereas `unreadReleases` never
    // counts it as newer than a parsed mark.
    return !parsed || compareVersions(parsed, newest) <= 0
  })
}

export function unreadReleases(visible: readonly Release[], user: User | null): readonly Release[] {
  // This server can't store what the user has seen, so every release would stay new forever.
  if (user?.whats_new_seen_version === undefined) return []
  // The mark is null until something was seen. Null and unreadable marks both fall through to the
  // sign-up date.
  const seen = parseVersion(user.whats_new_seen_version)
  if (seen)
    return visible.filter(({ version }) => {
      const parsed = parseVersion(version)
      return parsed && compareVersions(parsed, seen) > 0
    })
  // Keeps the day of an ISO timestamp: "2026-02-01T23:30:00Z" becomes "2026-02-01". Dates in this
  // form sort correctly as plain strings.
  const signedUpOn = (user.created_at ?? '').slice(0, 10)
  // The comparison is strict, so a release from the day of the sign-up isn't news to that user.
  // Without a known day nothing is unread, which spares the user a list of old releases.
  return signedUpOn ? visible.filter(({ date }) => date > signedUpOn) : []
}

/** `t` must be of the namespace `layout`. */
export const highlightCopy = ({ id }: Highlight, t: Lookup): { title: string; body: string } => ({
  title: t(($) => $.whats_new.highlights[id].title),
  body: t(($) => $.whats_new.highlights[id].body),
})

/** Address of one release on the changelog page. */
export const releaseAnchor = (changelog: string, version: string): string => `${changelog}#${versionLabel(version)}`

/**
 * The changelog's anchors use this label too, so "0.2.0" leads to "#v0.2.0". Changing the format
 * changes those addresses as well.
 */
export const versionLabel = (version: string): string => `v${version}`

/** Release dates have no time of day, so they are formatted in UTC and don't shift with the user's time zone. */
export const formatReleaseDate = (date: string, language: string): string =>
  new Intl.DateTimeFormat(language, { dateStyle: 'medium', timeZone: 'UTC' }).format(new Date(date))
