/*
 * Scores cached workspace lists against the query and returns ranked hits for each kind of object.
 * The actor directory loads as soon as the palette opens, while views, autopilots, chats, skills
 * and documents wait for the first typed character. Each list then goes through the same ranking
 * function with a scorer that fits its type. The unranked directory and the folder titles are
 * returned as well, so that callers can look things up without reading the queries again.
 */
import type { DocFolder, DocSummary } from '@quorvel/core/api/endpoints/docs.ts'
import type { SkillSummary } from '@quorvel/core/api/endpoints/skills.ts'
import type { IssueView } from '@quorvel/core/api/endpoints/views.ts'
import type { Autopilot } from '@quorvel/core/api/endpoints/autopilots.ts'
import { autopilotListOptions } from '@quorvel/core/autopilots/autopilot-queries.ts'
import { chatSessionsOptions } from '@quorvel/core/chat/chat-sessions.ts'
import { DOCS_V1_FLAG, useFeatureEnabled } from '@quorvel/core/config/feature-flags.ts'
import { docTreeOptions } from '@quorvel/core/docs/doc-data.ts'
import { BUILTIN_VIEW_KEYS, type BuiltinViewKey } from '@quorvel/core/issue-views/builtin-views.ts'
import { issueViewEverywhereOptions } from '@quorvel/core/issues/queries/issue-views.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { skillListOptions } from '@quorvel/core/skills/skill-data.ts'
import type { ChatSession } from '@quorvel/core/types/chat.ts'
import type { Member, Workspace } from '@quorvel/core/types/workspace.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { workspaceListOptions } from '@quorvel/core/workspace/workspace-list.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { useBuiltinViewLabel } from '../../issues/saved-views/builtin-view-names.ts'
import { type ActorDirectory, type AgentEntry, type SquadEntry, useActorDirectory } from './actor-directory.ts'
import { memberScore, rank, type ScoredHit, scoreRow, scoreText } from './scores.ts'

/**
 * Built-in views are identified by a key and saved ones by their record. The name is lifted to the
 * same field in both, so that one scorer serves them all.
 */
export type ViewEntry =
  | { kind: 'builtin'; key: BuiltinViewKey; name: string }
  | { kind: 'view'; view: IssueView; name: string }

export interface DocEntry {
  doc: DocSummary
  /** The title of the document's folder. */
  folder: string | undefined
}

export interface ObjectSearchResult {
  agents: readonly ScoredHit<AgentEntry>[]
  squads: readonly ScoredHit<SquadEntry>[]
  members: readonly ScoredHit<Member>[]
  views: readonly ScoredHit<ViewEntry>[]
  autopilots: readonly ScoredHit<Autopilot>[]
  chats: readonly ScoredHit<ChatSession>[]
  skills: readonly ScoredHit<SkillSummary>[]
  docs: readonly ScoredHit<DocEntry>[]
  workspaces: readonly ScoredHit<Workspace>[]
  directory: ActorDirectory
  /** Folder titles by id. */
  docFolders: ReadonlyMap<string, string>
}

/**
 * Lets words for the action itself find workspaces, in English and Chinese, even when the name
 * doesn't contain them.
 */
const WORKSPACE_KEYWORDS = ['workspace', 'switch', '工作区', '切换']
const none: readonly never[] = []
/**
 * One constant array, so that the folder memo isn't recomputed on each render while there is no
 * tree.
 */
const noFolders: readonly DocFolder[] = []

const viewScore = ({ name }: ViewEntry, query: string): number => scoreText(name, query)

/**
 * Searches lists in the local cache, so results appear with every keystroke. Rarely needed lists are only fetched when the user starts
 * typing.
 */
export function useObjectSearch(query: string, open: boolean): ObjectSearchResult {
  const ws = useWorkspaceId()
  const isGuest = useIsGuest(ws)
  const hasDocs = useFeatureEnabled(DOCS_V1_FLAG, false)
  // Opening the palette alone doesn't fetch the lists below, and neither does typing before the
  // workspace is known.
  const isTyping = open && query !== '' && ws !== ''
  const directory = useActorDirectory(open)
  const { data: savedViews = none } = useQuery({ ...issueViewEverywhereOptions(ws), enabled: isTyping })
  const { data: autopilots = none } = useQuery({ ...autopilotListOptions(ws), enabled: isTyping && !isGuest })
  const { data: chats = none } = useQuery({ ...chatSessionsOptions(ws), enabled: isTyping })
  const { data: skills = none } = useQuery({ ...skillListOptions(ws), enabled: isTyping && !isGuest })
  const { data: tree } = useQuery({ ...docTreeOptions(ws), enabled: isTyping && hasDocs && !isGuest })
  const { data: workspaces = none } = useQuery(workspaceListOptions())
  const labelOf = useBuiltinViewLabel()

  // The flag is checked again although it already controls the query: a disabled query can still
  // return cached data, which would bring documents back after the feature is turned off.
  const folders = (hasDocs && tree?.folders) || noFolders
  const docFolders = useMemo(() => new Map(folders.map(({ id, title }) => [id, title])), [folders])
  // Built-in views are always present, so views can be found before the saved ones have loaded.
  const views: ViewEntry[] = [
    ...BUILTIN_VIEW_KEYS.map((key) => ({ kind: 'builtin' as const, key, name: labelOf(key) })),
    ...savedViews.map((view) => ({ kind: 'view' as const, view, name: view.name })),
  ]
  // Drops documents whose title is empty or only spaces. The folder stays undefined for a document
  // outside folders, or when its folder isn't in the tree.
  const docs = ((hasDocs && tree?.docs) || none)
    .filter(({ title }) => title.trim() !== '')
    .map((doc): DocEntry => ({ doc, folder: doc.folderId ? docFolders.get(doc.folderId) : undefined }))
  // Records without a status pass, because undefined differs from 'archived'.
  const inUse = ({ status }: { status?: string }) => status !== 'archived'
  const byTitle = ({ title }: { title: string }) => scoreText(title, query)
  // The current workspace is left out, as there is nothing to switch to. Other workspaces get the
  // better of two scores: with a row score of 0, the query "acm" still gives the slug "acme-lab"
  // 40, while a row score of 60 would stay 60. An empty query must be handled first, since each
  // slug includes the empty string and would get 40. The slug is lower-cased but the query isn't,
  // so this match expects a lower-case query.
  return {
    agents: rank(directory.agents, ({ agent }) => scoreText(agent.name, query), 8),
    squads: rank(directory.squads, ({ squad }) => scoreText(squad.name, query), 5),
    members: rank(directory.members, (member) => memberScore(member, query), 10),
    views: rank(views, (view) => viewScore(view, query), 8),
    autopilots: rank(autopilots.filter(inUse), byTitle, 5),
    chats: rank(chats.filter(inUse), byTitle, 5),
    skills: rank(skills, ({ name }) => scoreText(name, query), 5),
    docs: rank(docs, ({ doc }) => scoreText(doc.title, query), 6),
    workspaces: rank(
      workspaces.filter(({ id }) => id !== ws),
      ({ name, slug }) =>
        query === ''
          ? 0
          : Math.max(scoreRow(name, WORKSPACE_KEYWORDS, query), slug.toLowerCase().includes(query) ? 40 : 0),
      50,
    ),
    directory,
    docFolders,
  }
}
