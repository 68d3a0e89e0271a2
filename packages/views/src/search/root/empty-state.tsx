/*
 * Fills the palette while the query is empty, using what the root model has already prepared. With
 * a narrowed scope it lists the context groups and the commands, followed by a hint on what to
 * type for issues or people. With the full scope it shows context groups, commands for new objects
 * and recently opened items, or a single hint if all three are empty. Recent items have a row
 * component that picks the look and the destination by type.
 */
import { issueRouteRef } from '@quorvel/core/issues/refs/issue-ref.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { ClockArrowUp, History } from 'lucide-react'
import { ActorMark } from '../../actors/actor-mark.tsx'
import { ProjectIcon } from '../../projects/components/project-icon.tsx'
import { usePalette } from '../shell/palette-context.ts'
import { PaletteGroup, PaletteNote, RowHint } from '../shell/palette-list.tsx'
import { CommandGroupView, CommandRow, IssueResultRow, ObjectRow } from '../shell/result-rows.tsx'
import type { RecentItem } from './recent-items.ts'
import type { RootModel } from './root-model.ts'

/** The palette's suggestions before the user types anything. */
export function EmptyState({ model }: { model: RootModel }) {
  const { t } = useT('search')
  const { scope, contextGroups, commands, newCommands, recent } = model
  // Built before the scope is checked, since both layouts start with these groups. The empty query
  // means that the rows have no text to highlight.
  const contexts = contextGroups.map((group) => <CommandGroupView key={group.id} group={group} query="" />)
  if (scope !== 'all')
    return (
      <>
        {contexts}
        {commands.length > 0 && (
          <PaletteGroup heading={t(($) => $.groups.commands)}>
            {commands.map(({ item }) => (
              <CommandRow key={item.id} command={item} query="" />
            ))}
          </PaletteGroup>
        )}
        {scope === 'issues' && <PaletteNote>{t(($) => $.empty.type_to_find_issue)}</PaletteNote>}
        {scope === 'people' && <PaletteNote>{t(($) => $.empty.type_to_find_people)}</PaletteNote>}
      </>
    )
  // Counts only what this layout shows, so the model's general commands don't matter here. With 0
  // context groups, 0 new commands and 1 recent item the sum is 1 and the groups appear; with 0
  // everywhere the hint replaces them.
  if (contexts.length + newCommands.length + recent.length === 0)
    return <PaletteNote>{t(($) => $.empty.type_to_find_issue)}</PaletteNote>
  // Recent rows are keyed by type and id together, so that two objects of different types can't
  // clash even if their ids are equal.
  return (
    <>
      {contexts}
      {newCommands.length > 0 && (
        <PaletteGroup heading={t(($) => $.groups.new)}>
          {newCommands.map((command) => (
            <CommandRow key={command.id} command={command} query="" />
          ))}
        </PaletteGroup>
      )}
      {recent.length > 0 && (
        <PaletteGroup
          heading={
            <>
              <History size={12} aria-hidden />
              {t(($) => $.groups.recent)}
            </>
          }
        >
          {recent.map((item) => (
            <RecentRow key={`${item.type}:${item.id}`} item={item} />
          ))}
        </PaletteGroup>
      )}
    </>
  )
}

/**
 * Shows one recent item. The switch covers each type in the union, so a type added to it needs a
 * case here too.
 */
function RecentRow({ item }: { item: RecentItem }) {
  const { t } = useT('search')
  const { navigate } = usePalette()
  const paths = useWorkspacePaths()
  const typeLabel = t(($) => $.types[item.type])
  // Props shared by the object rows below. The issue row doesn't take them, because it expects its
  // type label as a trailing node.
  const row = { query: '', typeLabel }
  switch (item.type) {
    case 'issue':
      return (
        <IssueResultRow
          issue={item.issue}
          query=""
          trailing={<RowHint>{typeLabel}</RowHint>}
          onSelect={() => navigate(paths.issueDetail(issueRouteRef(item.issue)))}
        />
      )
    case 'project':
      return (
        <ObjectRow
          {...row}
          value={`recent-project:${item.id}`}
          icon={<ProjectIcon project={item.project} />}
          title={item.project.title}
          onSelect={() => navigate(paths.projectDetail(item.id))}
        />
      )
    case 'agent':
      return (
        <ObjectRow
          {...row}
          value={`recent-agent:${item.id}`}
          icon={<ActorMark actorType="agent" actorId={item.id} size="xs" showStatusDot />}
          title={item.agent.name}
          onSelect={() => navigate(paths.agentDetail(item.id))}
        />
      )
    case 'autopilot':
      return (
        <ObjectRow
          {...row}
          value={`recent-autopilot:${item.id}`}
          icon={<ClockArrowUp size={16} />}
          title={item.autopilot.title}
          onSelect={() => navigate(paths.autopilotDetail(item.id))}
        />
      )
  }
}
