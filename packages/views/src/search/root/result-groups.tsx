/*
 * Turns the root model's hits into rendered groups and orders them by quality. Each type of object
 * becomes at most one group with the score of its best hit, while commands for the current page
 * can form several. An object already shown as the best match is removed first, so that it doesn't
 * appear twice. Issue and project rows come from a server search and can lag behind the typed
 * text, so they carry the query they were found with. Choosing a row navigates, and some rows also
 * pass a callback that prepares the page being opened.
 */
import type { IssueSearchResult } from '@quorvel/core/api/endpoints/search.ts'
import { inboxUnreadSummaryOptions, unreadWorkspaceIds } from '@quorvel/core/inbox/use-inbox-unread-count.ts'
import { issueViewTarget } from '@quorvel/core/issue-views/issue-view-target.ts'
import { issueRouteRef } from '@quorvel/core/issues/refs/issue-ref.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useActiveIssueViewStore } from '@quorvel/core/paths/active-issue-view.ts'
import { WORKSPACE_PAGES } from '@quorvel/core/paths/workspace-pages.ts'
import { paths as allPaths } from '@quorvel/core/paths/workspace-paths.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectListOptions } from '@quorvel/core/projects/project-list.ts'
import { isIssueDirectHit } from '@quorvel/core/search/direct-hits.ts'
import { toPlainLine } from '@quorvel/core/lib/plain-text.ts'
import { useQuery } from '@tanstack/react-query'
import { BookOpenText, ClockArrowUp, FileText, Layers, MessageCircle } from 'lucide-react'
import type { ReactNode } from 'react'
import { useRequestedFind } from '../../issues/detail/find/requested-find.ts'
import { BUILTIN_VIEW_ICON } from '../../issues/saved-views/builtin-view-names.ts'
import { useBuiltinViewNavigation } from '../../issues/saved-views/use-builtin-view-navigation.ts'
import { ROUTE_ICON_COMPONENTS } from '../../layout/route-icons.ts'
import { WorkspaceAvatar } from '../../workspace/workspace-avatar.tsx'
import { HighlightText } from '../shell/highlight-text.tsx'
import { usePalette } from '../shell/palette-context.ts'
import { PaletteGroup, PaletteItem } from '../shell/palette-list.tsx'
import {
  ActorRow,
  CommandGroupView,
  CommandRow,
  IssueResultRow,
  ObjectRow,
  ProjectResultRow,
} from '../shell/result-rows.tsx'
import { AgentRow } from './agent-row.tsx'
import type { ViewEntry } from './object-search.ts'
import type { RootModel } from './root-model.ts'
import type { ScoredHit } from './scores.ts'

/** The order of groups whose best hits have the same score. */
const TYPE_ORDER = [
  'context',
  'agents',
  'squads',
  'members',
  'issues',
  'projects',
  'pages',
  'commands',
  'views',
  'docs',
  'chats',
  'autopilots',
  'skills',
  'workspaces',
] as const

/**
 * Derived from the order above, so a new type of group can't be used without being given a place
 * there.
 */
type GroupType = (typeof TYPE_ORDER)[number]

/** Added to the score of commands for the current page, so that they come before other hits of similar quality. */
const CONTEXT_BONUS = 5

/**
 * Content is already rendered here. The score and the type exist only for sorting, and the key
 * must be unique, which is why context groups use their own ids instead of the type.
 */
interface ResultGroup {
  key: string
  type: GroupType
  score: number
  content: ReactNode
}

/** Returns the groups of results, best first. */
export function useResultGroups(model: RootModel): ResultGroup[] {
  const { t } = useT('search')
  const paths = useWorkspacePaths()
  const { navigate } = usePalette()
  const { data: summary = [] } = useQuery(inboxUnreadSummaryOptions())
  // Decides which workspace rows get a dot. While the summary is loading it counts as empty, so no
  // dot appears.
  const unread = unreadWorkspaceIds(summary)
  const { text, objects, bestMatch, server, partitioned } = model
  // Projects are compared by id. The three filters for agents, squads and members compare objects
  // instead, so they only work while the best match holds the very same entry or member object as
  // the ranked hits; a copy would show up twice.
  const best = bestMatch?.type === 'project' ? bestMatch.project.id : undefined
  const projects = partitioned.liveProjects.filter(({ id }) => id !== best)
  const agents = objects.agents.filter(({ item }) => bestMatch?.type !== 'agent' || item !== bestMatch.entry)
  const squads = objects.squads.filter(({ item }) => bestMatch?.type !== 'squad' || item !== bestMatch.entry)
  const members = objects.members.filter(({ item }) => bestMatch?.type !== 'member' || item !== bestMatch.member)

  // Returns an array rather than a group, so that a type without rows spreads to nothing in the
  // list below and leaves no empty heading. A missing score counts as 0, which sorts the group
  // behind those with positive scores.
  const group = (
    type: Exclude<GroupType, 'context'>,
    rows: readonly unknown[],
    score: number | undefined,
    content: ReactNode,
  ): ResultGroup[] =>
    rows.length === 0
      ? []
      : [
          {
            key: type,
            type,
            score: score ?? 0,
            content: <PaletteGroup heading={t(($) => $.groups[type])}>{content}</PaletteGroup>,
          },
        ]
  /** Creates a group of results from sorted hits. The group has the score of its first hit. */
  const hits = <Item,>(
    type: Exclude<GroupType, 'context'>,
    found: readonly ScoredHit<Item>[],
    row: (hit: ScoredHit<Item>) => ReactNode,
  ) => group(type, found, found[0]?.score, found.map(row))

  // The order written here doesn't decide what the user sees, as the list is sorted at the end. A
  // context group with score 80 enters as 85 and so comes before agents at 83, but not before
  // issues at 90. Projects and issues aren't lists of scored hits, so their scores come from the
  // model. A document shows its matching snippet if it has one and its folder title otherwise, and
  // can't be chosen while its hit is stale.
  const all: ResultGroup[] = [
    ...model.contextGroups.map((context) => ({
      key: context.id,
      type: 'context' as const,
      score: context.score + CONTEXT_BONUS,
      content: <CommandGroupView group={context} query={text} />,
    })),
    ...hits('pages', model.pages, ({ item: { key, label } }) => {
      // The page key serves twice: it finds the icon in the page table and names the path function
      // that is called on selection.
      const Icon = ROUTE_ICON_COMPONENTS[WORKSPACE_PAGES[key].icon]
      return (
        <PaletteItem key={key} value={`page:${key}`} type="page" onSelect={() => navigate(paths[key]())}>
          <Icon size={16} />
          <span>
            <HighlightText text={label} query={text} />
          </span>
        </PaletteItem>
      )
    }),
    ...hits('views', objects.views, ({ item }) => (
      <ViewResultRow key={item.kind === 'view' ? item.view.id : item.key} entry={item} query={text} />
    )),
    ...hits('commands', model.commands, ({ item }) => <CommandRow key={item.id} command={item} query={text} />),
    ...hits('agents', agents, ({ item }) => (
      <AgentRow
        key={item.agent.id}
        entry={item}
        query={text}
        value={`agent:${item.agent.id}`}
        onSelect={() => navigate(paths.agentDetail(item.agent.id))}
      />
    )),
    ...hits('squads', squads, ({ item: { squad } }) => (
      <ActorRow
        key={squad.id}
        value={`squad:${squad.id}`}
        actorType="squad"
        actorId={squad.id}
        name={squad.name}
        query={text}
        onSelect={() => navigate(paths.squadDetail(squad.id))}
      />
    )),
    ...hits('members', members, ({ item: { user_id, name, email } }) => (
      <ActorRow
        key={user_id}
        value={`member:${user_id}`}
        actorType="member"
        actorId={user_id}
        name={name}
        query={text}
        detail={
          <span className="block truncate text-caption text-muted-foreground">
            <HighlightText text={email} query={text} />
          </span>
        }
        onSelect={() => navigate(paths.memberDetail(user_id))}
      />
    )),
    ...group('projects', projects, model.liveProjectScore, <ProjectResults projects={projects} server={server} />),
    ...group(
      'issues',
      partitioned.liveIssues,
      model.liveIssueScore,
      <IssueResults issues={partitioned.liveIssues} server={server} />,
    ),
    ...hits('autopilots', objects.autopilots, ({ item: { id, title } }) => (
      <ObjectRow
        key={id}
        value={`autopilot:${id}`}
        icon={<ClockArrowUp size={16} />}
        title={title}
        query={text}
        onSelect={() => navigate(paths.autopilotDetail(id))}
      />
    )),
    ...hits('chats', objects.chats, ({ item: { id, title } }) => (
      <ObjectRow
        key={id}
        value={`chat:${id}`}
        icon={<MessageCircle size={16} />}
        title={title}
        query={text}
        onSelect={() => navigate(paths.chatSession(id))}
      />
    )),
    ...hits('skills', objects.skills, ({ item: { id, name, description } }) => (
      <ObjectRow
        key={id}
        value={`skill:${id}`}
        icon={<BookOpenText size={16} />}
        title={name}
        query={text}
        detail={description}
        onSelect={() => navigate(paths.skillDetail(id))}
      />
    )),
    ...group(
      'docs',
      objects.docs,
      objects.docs[0]?.score,
      objects.docs.map(({ item: { doc, folder }, snippet, stale = false }) => (
        <ObjectRow
          key={doc.id}
          value={`doc:${doc.id}`}
          icon={<FileText size={16} />}
          title={doc.title || t(($) => $.untitled_doc)}
          query={text}
          detail={snippet ? toPlainLine(snippet) : folder}
          disabled={stale}
          onSelect={() => navigate(paths.docDetail(doc.id))}
        />
      )),
    ),
    ...hits('workspaces', objects.workspaces, ({ item: { id, slug, name, avatar_url } }) => (
      <PaletteItem
        key={id}
        value={`workspace:${id}`}
        type="workspace"
        onSelect={() => navigate(allPaths.workspace(slug).issues())}
      >
        <WorkspaceAvatar name={name} avatarUrl={avatar_url} className="size-4 text-micro" />
        <span className="min-w-0 truncate">
          <HighlightText text={name} query={text} />
        </span>
        {unread.has(id) && <span className="size-1.5 flex-none rounded-full bg-brand" />}
      </PaletteItem>
    )),
  ]
  // Equal scores give a difference of 0, so the type order decides. Agents and issues both at 90
  // compare as 1 - 4 = -3, which puts agents first. Context groups with equal scores also tie on
  // type and keep the model's order, since the sort is stable.
  return all.toSorted(
    (one, other) => other.score - one.score || TYPE_ORDER.indexOf(one.type) - TYPE_ORDER.indexOf(other.type),
  )
}

/**
 * Server search state shared by both lists below. Rows highlight the query of these results rather
 * than the text in the input, which may already have changed.
 */
interface FoundProps {
  server: RootModel['server']
}

/**
 * Lists the projects that match the search. While results for a changed text load, the earlier ones stay visible but
 * can't be chosen.
 */
export function ProjectResults({
  projects,
  server,
}: FoundProps & { projects: RootModel['partitioned']['liveProjects'] }) {
  const { navigate } = usePalette()
  const paths = useWorkspacePaths()
  return projects.map((project) => (
    <ProjectResultRow
      key={project.id}
      project={project}
      query={server.results.query}
      disabled={server.stale}
      onSelect={() => navigate(paths.projectDetail(project.id))}
    />
  ))
}

/**
 * Lists the issues that match the search, and disables them while the results are stale. For an
 * issue found through a comment, choosing it can also ask the issue page to find the text there.
 */
export function IssueResults({ issues, server }: FoundProps & { issues: readonly IssueSearchResult[] }) {
  const { navigate } = usePalette()
  const paths = useWorkspacePaths()
  return issues.map((issue) => (
    <IssueResultRow
      key={issue.id}
      issue={issue}
      query={server.results.query}
      disabled={server.stale}
      onSelect={() =>
        navigate(paths.issueDetail(issueRouteRef(issue)), () => {
          // Uses the query that produced the row, as the input may hold other text by the time
          // this runs.
          const { query: text } = server.results
          // `match_source` can also be "comment" for an issue that was found by its number.
          if (issue.match_source !== 'comment' || isIssueDirectHit(issue, text)) return
          // A comment can contain the words apart from each other, or in the address of a link.
          const comment = toPlainLine(issue.matched_comment_snippet ?? '')
          // The whole query must appear in the comment as one piece, ignoring case. For "login
          // error", the comment "Login error again" requests a find, while "error after login"
          // only opens the issue. A missing snippet became an empty string above, so it requests
          // nothing for a query with text.
          if (comment.toLowerCase().includes(text.toLowerCase())) useRequestedFind.setState({ issueId: issue.id, text })
        })
      }
    />
  ))
}

/** Opens a saved view. Also selects it on its page, in case that page is already open and doesn't remount. */
function ViewResultRow({ entry, query }: { entry: ViewEntry; query: string }) {
  const { t } = useT('issues')
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  const { navigate } = usePalette()
  const builtin = useBuiltinViewNavigation()
  // Null for built-in views, which have no scope of their own.
  const scope = entry.kind === 'view' ? entry.view.scope_type : null
  // Reads the project list only to name the project of a view that belongs to one. The query can't
  // be skipped for other views, because hooks have to run on each render, so those pass an empty
  // workspace id instead.
  const { data: project } = useQuery({
    ...projectListOptions(scope === 'project' ? ws : ''),
    // The kind is tested again inside the callback because the scope constant doesn't narrow the
    // type of the entry. A project that isn't in the list gives undefined, and the row then falls
    // back to a general label.
    select: ({ projects }) => projects.find(({ id }) => entry.kind === 'view' && id === entry.view.scope_id),
  })
  // Built-in views have no record to build a link from, so their address and the preparation of
  // the page both come from the navigation hook. This branch must stay below the hooks.
  if (entry.kind === 'builtin') {
    const Icon = BUILTIN_VIEW_ICON[entry.key]
    return (
      <ObjectRow
        value={`view:builtin:${entry.key}`}
        icon={<Icon size={16} />}
        title={entry.name}
        query={query}
        onSelect={() => navigate(builtin.hrefFor(entry.key), () => builtin.prepare(entry.key))}
      />
    )
  }
  const { view, name } = entry
  // Says where the view lives, for the two scopes that have a place of their own. A view with any
  // other scope is described as belonging to all issues.
  const places = {
    project: project?.title ?? t(($) => $.views.directory.location_project),
    my: t(($) => $.views.builtin.my_issues),
  }
  // The container key names the place whose active view is set on selection, so it must come from
  // the same call as the address.
  const { href, containerKey } = issueViewTarget(ws, view, paths)
  return (
    <ObjectRow
      value={`view:${view.id}`}
      icon={<Layers size={16} />}
      title={name}
      query={query}
      detail={scope === 'project' || scope === 'my' ? places[scope] : t(($) => $.views.builtin.all_issues)}
      onSelect={() => navigate(href, () => useActiveIssueViewStore.getState().setActive(containerKey, view.id))}
    />
  )
}
