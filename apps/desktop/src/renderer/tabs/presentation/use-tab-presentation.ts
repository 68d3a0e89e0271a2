/*
 * Turns a URL into the icon and title of a tab. The URL is parsed to a subject, the record for it
 * is looked up, and `resolveTabPresentation` makes a visual and a title spec from both. These are
 * finished here: the visual gets the look of a custom status, and the spec becomes translated
 * text. While the record is missing, the caller's title stands in and `titleResolved` is false.
 */
import { issueStatusListOptions } from '@quorvel/core/issue-statuses/status-list.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import {
  resolveTabPresentation,
  type TabIcon,
  type TabKey,
  type TabTitleSpec,
  type TabVisual as PlainTabVisual,
} from '@quorvel/core/paths/tab-presentation.ts'
import { parseTabSubject, type TabActorType } from '@quorvel/core/paths/tab-subject.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue, IssueStatus } from '@quorvel/core/types/issue.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { useTabEntityData } from './use-tab-entity-data.ts'

/** Adds colour and icon for the workspace's custom issue statuses. */
export type TabVisual =
  | Exclude<PlainTabVisual, { kind: 'issue-status' }>
  | (Extract<PlainTabVisual, { kind: 'issue-status' }> & Partial<Pick<IssueStatus, 'color' | 'icon'>>)

export interface ShownTab {
  visual: TabVisual
  title: string
  /** False until the record that provides the title has loaded. */
  titleResolved: boolean
  /**
   * Present for issue tabs only. An inbox selection yields just an identifier and a title, without
   * the issue itself.
   */
  issueIdentity?: Pick<Issue, 'id' | 'identifier'>
}

/** The titles that are shown until the record has loaded. */
const PENDING_RESOURCE_KEYS: ReadonlySet<TabKey> = new Set<TabKey>([
  ...(['issue', 'project', 'autopilot', 'doc', 'docFolder', 'skill', 'app', 'machine', 'runtime'] as const),
  ...(['agent', 'member', 'squad'] as const),
])
const isPlaceholder = (titleSpec: TabTitleSpec) =>
  titleSpec.kind === 'tab' && PENDING_RESOURCE_KEYS.has(titleSpec.tabKey)

export function useTabTitle(
  titleSpec: TabTitleSpec,
  fallbackTitle: string | undefined,
  selectionPending: boolean,
): string {
  const { t } = useT('layout')
  // An empty fallback counts as none, so the generic label appears instead.
  if (fallbackTitle && (selectionPending || isPlaceholder(titleSpec))) return fallbackTitle
  if (titleSpec.kind === 'text') return titleSpec.text
  return titleSpec.kind === 'nav' ? t(($) => $.nav[titleSpec.navKey]) : t(($) => $.tab[titleSpec.tabKey])
}

const actorIcons: Record<TabActorType, TabIcon> = { squad: 'Users', member: 'CircleUser', agent: 'Bot' }

/**
 * Returns the icon and title of a URL, for tabs and history lists. With `fetch` it loads the issue that the URL shows.
 */
export function useTabPresentation(url: string, fallbackTitle?: string, { fetch = false } = {}): ShownTab {
  const wsId = useWorkspaceId()
  const subject = useMemo(() => parseTabSubject(url), [url])
  const data = useTabEntityData(subject, wsId, fetch)
  // Without `fetch` the query is disabled, but it still returns statuses that are already in the
  // cache.
  const { data: statuses } = useQuery({
    ...issueStatusListOptions(wsId),
    enabled: fetch && wsId !== '' && subject.kind === 'issue',
  })
  const { visual, title: titleSpec } = resolveTabPresentation(subject, data)

  // Inbox and chat aren't among the placeholder keys, because their own titles are final when
  // nothing is selected. With a selection whose record is missing, the title is still pending.
  const selectionPending =
    (subject.kind === 'inbox' && subject.selectedKey !== null && !data.inboxSelection) ||
    (subject.kind === 'chat' && subject.sessionId !== null && !data.chatSessionTitle)
  return {
    visual: completeVisual(visual, wsId, statuses),
    title: useTabTitle(titleSpec, fallbackTitle, selectionPending),
    titleResolved: !selectionPending && !isPlaceholder(titleSpec),
    ...(data.issue && { issueIdentity: data.issue }),
  }
}

function completeVisual(visual: PlainTabVisual, wsId: string, statuses: IssueStatus[] | undefined): TabVisual {
  // Avatars can't be loaded without a workspace.
  if (visual.kind === 'actor' && !wsId) return { kind: 'icon', icon: actorIcons[visual.actorType] }
  if (visual.kind !== 'issue-status') return visual
  const own = statuses?.find(({ key, is_system }) => key === visual.status && !is_system)
  // `category` stands before the spread, so one that the visual already has wins. System statuses
  // and unloaded lists leave the visual as it is.
  return own ? { category: own.category, ...visual, color: own.color, icon: own.icon } : visual
}
