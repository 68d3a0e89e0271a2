/*
 * Renders the top of the palette when the query names one object: a row that opens the object,
 * then a group of actions for it. A switch over the match's type builds both parts, so each case
 * decides which actions its object allows. Assigning needs open or selected issues as the target,
 * and goes through a row component of its own that writes to them. Creating an issue in a matched
 * project and starting a chat with an agent don't depend on that target.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { isProjectArchived } from '@quorvel/core/projects/project-rules.ts'
import { MessageCircle, SquarePen, UserRoundPlus, type LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { openCreateIssueWithPreference } from '../../issues/create/open-create-issue.ts'
import { useTargetName } from '../commands/issue-field-commands.ts'
import { useIssueTargetWriter } from '../commands/issue-target-writer.ts'
import type { IssueTarget } from '../commands/issue-target.ts'
import { HighlightText } from '../shell/highlight-text.tsx'
import { usePalette } from '../shell/palette-context.ts'
import { PaletteGroup, PaletteItem, RowHint } from '../shell/palette-list.tsx'
import { ActorRow, ProjectResultRow } from '../shell/result-rows.tsx'
import { AgentRow } from './agent-row.tsx'
import type { BestMatch } from './root-model.ts'

interface BestMatchGroupsProps {
  bestMatch: BestMatch
  query: string
  /** The open or selected issues, which can be assigned to the match. */
  target: IssueTarget | null
  canCreate: boolean
}

/** Shows the person, agent, squad or project whose name is the query, with the actions for it. */
export function BestMatchGroups({ bestMatch, query, target, canCreate }: BestMatchGroupsProps) {
  const { t } = useT('search')
  const { close, navigate } = usePalette()
  const paths = useWorkspacePaths()
  const nameOf = useTargetName()
  const typeLabel = <RowHint>{t(($) => $.types[bestMatch.type])}</RowHint>
  // Gives null without a target, so an action list can hold an empty place. The explicit key is
  // needed because the row ends up in an array.
  const assign = (name: string) =>
    target && (
      <AssignActionRow
        key="assign"
        label={t(($) => $.best.assign, { subject: nameOf(target), name })}
        target={target}
        bestMatch={bestMatch}
        query={query}
      />
    )

  let row: ReactNode
  // Stays empty for a match that allows no action, such as a squad that isn't assignable or an
  // archived project.
  let actions: ReactNode[] = []
  switch (bestMatch.type) {
    case 'agent': {
      const { agent, assignable } = bestMatch.entry
      row = (
        <AgentRow
          entry={bestMatch.entry}
          value={`best:agent:${agent.id}`}
          query={query}
          trailing={typeLabel}
          onSelect={() => navigate(paths.agentDetail(agent.id))}
        />
      )
      // Both actions depend on assignability, the chat too. An agent without a bound runtime
      // therefore shows only its own row.
      if (assignable)
        actions = [
          assign(agent.name),
          <ActionRow
            key="chat"
            value="best-action:chat"
            icon={MessageCircle}
            label={t(($) => $.best.chat, { name: agent.name })}
            query={query}
            onSelect={() => navigate(paths.chatWithAgent(agent.id))}
          />,
        ]
      break
    }
    case 'squad': {
      const { squad, assignable } = bestMatch.entry
      row = (
        <ActorRow
          value={`best:squad:${squad.id}`}
          actorType="squad"
          actorId={squad.id}
          name={squad.name}
          query={query}
          trailing={typeLabel}
          onSelect={() => navigate(paths.squadDetail(squad.id))}
        />
      )
      if (assignable) actions = [assign(squad.name)]
      break
    }
    case 'member': {
      const { user_id: userId, name, email } = bestMatch.member
      row = (
        <ActorRow
          value={`best:member:${userId}`}
          actorType="member"
          actorId={userId}
          name={name}
          query={query}
          detail={<span className="block truncate text-caption text-muted-foreground">{email}</span>}
          trailing={typeLabel}
          onSelect={() => navigate(paths.memberDetail(userId))}
        />
      )
      // Members carry no assignable flag, so the only condition here is that a target exists.
      actions = [assign(name)]
      break
    }
    case 'project': {
      const { project } = bestMatch
      row = (
        <ProjectResultRow
          project={project}
          query={query}
          trailing={typeLabel}
          onSelect={() => navigate(paths.projectDetail(project.id))}
        />
      )
      // The action needs the right to create issues as well as a project that isn't archived. It
      // starts no navigation, so its handler closes the palette itself before it opens issue
      // creation with the project filled in.
      if (canCreate && !isProjectArchived(project))
        actions = [
          <ActionRow
            key="new-issue"
            value="best-action:new-issue"
            icon={SquarePen}
            label={t(($) => $.best.new_issue_in, { name: project.title })}
            query={query}
            onSelect={() => {
              close()
              openCreateIssueWithPreference({ project_id: project.id })
            }}
          />,
        ]
    }
  }
  // The check looks at the contents of the list, not its length. For an assignable squad without a
  // target the list is [null], which has length 1 but would leave a heading with nothing under it.
  return (
    <>
      <PaletteGroup heading={t(($) => $.groups.best_match)}>{row}</PaletteGroup>
      {actions.some(Boolean) && <PaletteGroup heading={t(($) => $.groups.actions)}>{actions}</PaletteGroup>}
    </>
  )
}

interface AssignActionRowProps {
  label: string
  target: IssueTarget
  bestMatch: BestMatch
  query: string
}

/**
 * A component of its own because the writer hook needs a target that isn't null, and hooks can't
 * be called conditionally in the parent. It is mounted only when there is a target.
 */
function AssignActionRow({ label, target, bestMatch, query }: AssignActionRowProps) {
  const { close } = usePalette()
  const { assign } = useIssueTargetWriter(target)
  const choose = () => {
    close()
    // The ids come from different fields: agents and squads are wrapped in directory entries,
    // while a member is identified by its user id. A project has no branch, since the project case
    // above never creates this row.
    if (bestMatch.type === 'agent') assign('agent', bestMatch.entry.agent.id)
    else if (bestMatch.type === 'squad') assign('squad', bestMatch.entry.squad.id)
    else if (bestMatch.type === 'member') assign('member', bestMatch.member.user_id)
  }
  return <ActionRow value="best-action:assign" icon={UserRoundPlus} label={label} query={query} onSelect={choose} />
}

interface ActionRowProps {
  value: string
  icon: LucideIcon
  label: string
  query: string
  onSelect: () => void
}

const ActionRow = ({ value, icon: Icon, label, query, onSelect }: ActionRowProps) => (
  <PaletteItem value={value} type="command" onSelect={onSelect}>
    <Icon size={16} />
    <span className="min-w-0 truncate">
      <HighlightText text={label} query={query} />
    </span>
  </PaletteItem>
)
