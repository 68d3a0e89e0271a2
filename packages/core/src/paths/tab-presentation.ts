/*
 * Turns a parsed tab subject and whatever entity data is cached into a description of an icon and
 * a title. A switch over the subject's kind picks both, and small builders make the tagged
 * objects. Titles are translation keys until a real name is there, so the result is usable before
 * anything has loaded and improves when called again with more data. The code keeps no state and
 * fetches nothing.
 */
import { issueStatusCategory } from '../issues/status-category.ts'
import type { Issue, IssueStatusCategory } from '../types/issue.ts'
import { iconForAttachment, type AttachmentIcon } from './attachment-icon.ts'
import type { TabActorType, TabSubject } from './tab-subject.ts'
import { WORKSPACE_PAGES, type NavKey, type WorkspacePage } from './workspace-pages.ts'

/** Cached data about a subject. Anything can be missing while it loads. */
export interface TabEntityData {
  issue?: Pick<Issue, 'id' | 'identifier' | 'title' | 'status' | 'status_category'>
  project?: { icon?: string | null; title: string }
  autopilot?: { title: string }
  actorName?: string
  doc?: { title: string }
  docFolder?: { title: string }
  skill?: { name: string }
  app?: { name: string }
  machine?: { name: string }
  runtime?: { name: string }
  inboxSelection?: { kind: 'issue'; identifier: string; title: string } | { kind: 'item'; title: string }
  chatSessionTitle?: string
}

/**
 * Page icons come from the constant page table, so an icon added there joins this union by itself.
 * Only the two literals at the end are listed by hand.
 */
export type TabIcon = (typeof WORKSPACE_PAGES)[WorkspacePage]['icon'] | AttachmentIcon | 'Server' | 'FileQuestionMark'

/** A translation key under `tab` in the namespace `layout`. */
export type TabKey =
  | TabActorType
  | 'my_agents'
  | 'issue'
  | 'project'
  | 'autopilot'
  | 'doc'
  | 'docFolder'
  | 'skill'
  | 'app'
  | 'machine'
  | 'runtime'
  | 'attachment'
  | 'create_agent'
  | 'unknown'

export type TabVisual =
  | { kind: 'icon'; icon: TabIcon }
  /** `status` is null while the issue is loading. */
  | { kind: 'issue-status'; status: string | null; category?: IssueStatusCategory }
  | { kind: 'project-icon'; icon: string | null }
  | { kind: 'actor'; actorType: TabActorType; id: string }

export type TabTitleSpec =
  | { kind: 'nav'; navKey: NavKey }
  | { kind: 'tab'; tabKey: TabKey }
  | { kind: 'text'; text: string }

export interface TabPresentation {
  visual: TabVisual
  title: TabTitleSpec
}

export const DEFAULT_TAB_VISUAL: TabVisual = { kind: 'icon', icon: 'FileQuestionMark' }

const icon = (name: TabIcon): TabVisual => ({ kind: 'icon', icon: name })
const text = (value: string): TabTitleSpec => ({ kind: 'text', text: value })
const nav = (navKey: NavKey): TabTitleSpec => ({ kind: 'nav', navKey })
const tab = (tabKey: TabKey): TabTitleSpec => ({ kind: 'tab', tabKey })
/**
 * An empty string counts as missing, like null and undefined: a folder titled "" gets the key
 * `docFolder`. Blanks are not trimmed here.
 */
const textOr = (value: string | null | undefined, tabKey: TabKey) => (value ? text(value) : tab(tabKey))
const issueTitle = (issue: { identifier: string; title: string }) => text(`${issue.identifier}: ${issue.title}`)

function issuePresentation({ issue }: TabEntityData): TabPresentation {
  if (!issue) return { visual: { kind: 'issue-status', status: null }, title: tab('issue') }
  const category = issueStatusCategory(issue)
  // Spreading a missing category adds nothing, so the property is then absent rather than set to
  // undefined.
  return {
    visual: { kind: 'issue-status', status: issue.status, ...(category && { category }) },
    title: issueTitle(issue),
  }
}

function inboxTitle({ inboxSelection: selection }: TabEntityData): TabTitleSpec {
  if (selection?.kind === 'issue') return issueTitle(selection)
  // Also covers having no selection data at all. " Hi " becomes "Hi", and a title of blanks falls
  // back to the name of the inbox.
  const title = selection?.title.trim()
  return title ? text(title) : nav('inbox')
}

/** The title and icon of a subject in tabs, history entries and the window title, based on the data loaded so far. */
export function resolveTabPresentation(subject: TabSubject, data: TabEntityData = {}): TabPresentation {
  switch (subject.kind) {
    case 'page': {
      const page = WORKSPACE_PAGES[subject.page]
      return { visual: icon(page.icon), title: nav(page.navKey) }
    }
    case 'myAgents':
      return { visual: icon('Bot'), title: tab('my_agents') }
    case 'issue':
      return issuePresentation(data)
    case 'project':
      return {
        visual: { kind: 'project-icon', icon: data.project?.icon ?? null },
        title: textOr(data.project?.title, 'project'),
      }
    case 'autopilot':
      return { visual: icon('Zap'), title: textOr(data.autopilot?.title, 'autopilot') }
    case 'actor':
      // Type and id come from the URL, so the visual is complete before the name loads. Until then
      // the title is the key `agent`, `member` or `squad`.
      return {
        visual: { kind: 'actor', actorType: subject.actorType, id: subject.id },
        title: textOr(data.actorName, subject.actorType),
      }
    case 'doc':
      return { visual: icon('FileText'), title: textOr(data.doc?.title, 'doc') }
    case 'docFolder':
      return { visual: icon('FolderKanban'), title: textOr(data.docFolder?.title, 'docFolder') }
    case 'skill':
      return { visual: icon('BookOpenText'), title: textOr(data.skill?.name, 'skill') }
    case 'app':
      return { visual: icon('Plug'), title: textOr(data.app?.name, 'app') }
    case 'machine':
      return { visual: icon('Monitor'), title: textOr(data.machine?.name, 'machine') }
    case 'runtime':
      return { visual: icon('Server'), title: textOr(data.runtime?.name, 'runtime') }
    case 'attachment':
      // Needs no loaded data, since the filename is part of the subject: "a.png" gives FileImage,
      // while null gives Paperclip and the key `attachment`.
      return { visual: icon(iconForAttachment(subject.filename)), title: textOr(subject.filename, 'attachment') }
    case 'inbox':
      // Selection data is used only if the URL selects something, so leftover data can't name the
      // plain inbox.
      return { visual: icon('Inbox'), title: subject.selectedKey ? inboxTitle(data) : nav('inbox') }
    case 'chat': {
      // Null without a session in the URL, and empty for a title of blanks. Both lead to the name
      // of the chat page.
      const title = subject.sessionId && data.chatSessionTitle?.trim()
      return { visual: icon('MessageSquare'), title: title ? text(title) : nav('chat') }
    }
    case 'flow':
      return { visual: icon('Bot'), title: tab('create_agent') }
    default:
      // Only `unknown` may remain here. A new kind in `TabSubject` without its own case fails type
      // checking at `satisfies`.
      return { visual: DEFAULT_TAB_VISUAL, title: tab(subject.kind satisfies 'unknown') }
  }
}
