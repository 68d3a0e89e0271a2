import { useT } from '@quorvel/core/lib/use-t.ts'
import { runtimeDisplayLabel } from '@quorvel/core/runtimes/runtime-labels.ts'
import type { SkillRow } from '@quorvel/core/skills/skill-list.ts'
import { readOrigin } from '@quorvel/core/skills/skill-origin.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { AvatarGroup, AvatarGroupCount } from '@quorvel/ui/components/avatar-group.tsx'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { Lock } from 'lucide-react'
import { useMemo } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { ActorWithName } from '../../actors/actor-with-name.tsx'
import { CollectionNameCell } from '../../layout/collection-list/collection-cells.tsx'
import type { CollectionColumn } from '../../layout/collection-list/collection-types.ts'
import { RelativeTime } from '../../layout/relative-time.tsx'
import { SkillIcon } from '../skill-icon.tsx'
import { OriginIcon, OriginText, useOriginTypeLabel } from '../skill-origin.tsx'

const SHOWN_AVATARS = 3

export function useSkillColumns(): CollectionColumn<SkillRow>[] {
  const { t } = useT('skills')
  return useMemo(
    () => [
      { key: 'name', header: t(($) => $.table.name), sortKey: 'name', cell: (row) => <NameCell row={row} /> },
      {
        key: 'usedBy',
        header: t(($) => $.table.used_by),
        width: 144,
        sortKey: 'usedBy',
        core: true,
        hideable: true,
        cell: ({ agents }) => <UsedByCell agents={agents} />,
      },
      {
        key: 'source',
        header: t(($) => $.table.source),
        width: 152,
        hideable: true,
        cell: (row) => <SourceCell row={row} />,
      },
      {
        key: 'creator',
        header: t(($) => $.table.created_by),
        width: 144,
        hideable: true,
        cell: ({ creator }) =>
          creator && <ActorWithName type="member" id={creator.user_id} name={creator.name} size="sm" />,
      },
      {
        key: 'updated',
        header: t(($) => $.table.updated),
        width: 104,
        sortKey: 'updated',
        hideable: true,
        className: 'tabular-nums',
        cell: ({ skill }) => <RelativeTime date={skill.updated_at} className="truncate" />,
      },
      {
        key: 'created',
        header: t(($) => $.table.created),
        width: 104,
        sortKey: 'created',
        hideable: true,
        className: 'tabular-nums',
        cell: ({ skill }) => <RelativeTime date={skill.created_at} className="truncate" />,
      },
    ],
    [t],
  )
}

function NameCell({ row: { skill, canEdit } }: { row: SkillRow }) {
  const { t } = useT('skills')
  const locked = t(($) => $.table.lock_tooltip)
  return (
    <CollectionNameCell
      icon={<SkillIcon className="text-muted-foreground" />}
      title={skill.name}
      titleTooltip={skill.name}
      description={skill.description}
      badges={
        !canEdit && (
          <DeferredTooltip
            content={locked}
            trigger={
              <span role="img" aria-label={locked} className="flex-none text-muted-foreground">
                <Lock size={14} />
              </span>
            }
          />
        )
      }
    />
  )
}

function UsedByCell({ agents }: { agents: readonly Agent[] }) {
  const { t } = useT('skills')
  const [only] = agents
  if (!only) return <span className="text-faint-foreground">{t(($) => $.table.unused)}</span>
  if (agents.length === 1) return <ActorWithName type="agent" id={only.id} name={only.name} size="sm" />
  return (
    <AvatarGroup className="[&>:not(:last-child)]:-me-1">
      {agents.slice(0, SHOWN_AVATARS).map(({ id, name }) => (
        <DeferredTooltip
          key={id}
          content={name}
          trigger={
            <span className="flex">
              <ActorAvatar actorType="agent" actorId={id} size="sm" profileLink={false} />
            </span>
          }
        />
      ))}
      {agents.length > SHOWN_AVATARS && (
        <AvatarGroupCount className="size-5">+{agents.length - SHOWN_AVATARS}</AvatarGroupCount>
      )}
    </AvatarGroup>
  )
}

function SourceCell({ row: { skill, runtime } }: { row: SkillRow }) {
  const { t } = useT('skills')
  const labelOf = useOriginTypeLabel()
  const origin = readOrigin(skill)
  const { type, provider } = origin
  // Show skills from unknown sources like those that were written in this workspace.
  const shownType = ['runtime_local', 'clawhub', 'skills_sh', 'github'].includes(type) ? type : 'manual'
  const label =
    type === 'runtime_local' && runtime
      ? t(($) => $.table.source_runtime_named, { name: runtimeDisplayLabel(runtime) })
      : type === 'runtime_local' && provider
        ? t(($) => $.table.source_runtime_provider, { provider })
        : labelOf(shownType)
  return (
    <span className="flex min-w-0 items-center gap-1.5">
      <OriginIcon type={shownType} />
      <OriginText origin={origin} label={label} />
    </span>
  )
}
