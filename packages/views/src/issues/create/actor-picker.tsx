import type { QuickCreateActorType } from '@quorvel/core/drafts/quick-create-store.ts'
import { isSameActor } from '@quorvel/core/issues/filters/actor-value.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { createShortcutChord, type ShortcutChord } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { PillButton } from '@quorvel/ui/components/pill-button.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { ChevronDown } from 'lucide-react'
import { useState } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { ActorSections } from '../../actors/actor-sections.tsx'
import { ShortcutKeycaps } from '../../layout/keycaps/shortcut-keycaps.tsx'
import { PickerEmpty } from '../../pickers/picker-item.tsx'
import { PropertyPicker } from '../../pickers/property-picker.tsx'

export interface CreateActor {
  type: QuickCreateActorType
  id: string
}

interface NamedActor {
  id: string
  name: string
}

/** The shortcuts for the frequent actors. Each selects the actor at its position. */
export const QUICK_SWITCH_SHORTCUTS: readonly ShortcutChord[] = ['1', '2', '3', '4'].map((key) =>
  createShortcutChord(key, { alt: true }),
)

interface ActorPickerProps {
  actor: CreateActor | null
  /** The actors with a chip of their own. */
  frequentActors: readonly CreateActor[]
  visibleAgents: readonly NamedActor[]
  visibleSquads: readonly NamedActor[]
  selectedAgent: NamedActor | undefined
  selectedSquad: NamedActor | undefined
  onPick: (actor: CreateActor) => void
}

/** Selects the agent or squad that creates the issue. */
export function ActorPicker({
  actor,
  frequentActors,
  visibleAgents,
  visibleSquads,
  selectedAgent,
  selectedSquad,
  onPick,
}: ActorPickerProps) {
  const { t } = useT('modals')
  const displayed: CreateActor | null = selectedSquad
    ? { type: 'squad', id: selectedSquad.id }
    : selectedAgent
      ? { type: 'agent', id: selectedAgent.id }
      : null
  const nameOf = ({ type, id }: CreateActor) =>
    (type === 'squad' ? visibleSquads : visibleAgents).find((entry) => entry.id === id)?.name ?? ''
  const hasChips = frequentActors.length > 0
  const isAmongChips = frequentActors.some((frequent) => isSameActor(frequent, displayed))
  return (
    <div className="flex min-w-0 flex-wrap items-center gap-1.5">
      <span className="text-caption text-muted-foreground">{t(($) => $.create_issue.agent.created_by)}</span>
      {(hasChips || displayed) && (
        <div
          role="group"
          aria-label={t(($) => $.create_issue.agent.frequent_actors_aria)}
          className="flex min-w-0 flex-wrap items-center gap-1.5"
        >
          {frequentActors.map((frequent, at) => (
            <ActorChip
              key={`${frequent.type}:${frequent.id}`}
              actor={frequent}
              name={nameOf(frequent)}
              selected={isSameActor(frequent, displayed)}
              shortcut={QUICK_SWITCH_SHORTCUTS[at] ?? null}
              onClick={() => onPick(frequent)}
            />
          ))}
          {displayed && !isAmongChips && (
            <>
              {hasChips && <span aria-hidden className="h-4 w-px bg-border" />}
              <ActorChip
                actor={displayed}
                name={nameOf(displayed)}
                selected
                shortcut={null}
                onClick={() => onPick(displayed)}
              />
            </>
          )}
        </div>
      )}
      <AllActorsPicker {...{ actor, visibleAgents, visibleSquads, hasChips, onPick }} />
    </div>
  )
}

interface ActorChipProps {
  actor: CreateActor
  name: string
  selected: boolean
  shortcut: ShortcutChord | null
  onClick: () => void
}

export const ActorChip = ({ actor, name, selected, shortcut, onClick }: ActorChipProps) => (
  <TooltipHint label={name} shortcut={shortcut && <ShortcutKeycaps shortcut={shortcut} decorative />}>
    <PillButton
      aria-pressed={selected}
      onClick={onClick}
      className={cn('pl-1.5', selected && 'border-input bg-accent text-accent-foreground')}
    >
      <ActorAvatar actorType={actor.type} actorId={actor.id} size="xs" profileLink={false} />
      <span className="max-w-36 truncate">{name}</span>
    </PillButton>
  </TooltipHint>
)

const choicesOf = (type: CreateActor['type'], actors: readonly NamedActor[]) =>
  actors.map(({ id, name }) => ({ type, id, name }))

interface AllActorsPickerProps extends Pick<ActorPickerProps, 'actor' | 'visibleAgents' | 'visibleSquads' | 'onPick'> {
  hasChips: boolean
}

function AllActorsPicker({ actor, visibleAgents, visibleSquads, hasChips, onPick }: AllActorsPickerProps) {
  const { t } = useT('modals')
  const [open, setOpen] = useState(false)
  const [search, setSearch] = useState('')
  const all = t(($) => $.create_issue.agent.all_actors)
  return (
    <PropertyPicker
      open={open}
      onOpenChange={setOpen}
      width="w-64"
      align="start"
      searchable
      searchPlaceholder={t(($) => $.create_issue.agent.search_placeholder)}
      onSearchChange={setSearch}
      {...(hasChips
        ? {
            tooltip: all,
            triggerRender: <Button variant="ghost" size="icon-sm" aria-label={all} className="rounded-full" />,
            trigger: <ChevronDown size={14} />,
          }
        : { triggerRender: <PillButton />, trigger: t(($) => $.create_issue.agent.pick_an_agent) })}
    >
      <ActorSections
        search={search}
        sections={[
          { label: t(($) => $.create_issue.agent.agents_group), choices: choicesOf('agent', visibleAgents) },
          { label: t(($) => $.create_issue.agent.squads_group), choices: choicesOf('squad', visibleSquads) },
        ]}
        isSelected={(choice) => isSameActor(actor, choice)}
        onPick={({ type, id }) => {
          onPick({ type, id })
          setOpen(false)
        }}
        empty={
          search.trim() ? (
            <PickerEmpty />
          ) : (
            <p className="px-2 py-3 text-center text-label font-normal text-muted-foreground">
              {t(($) => $.create_issue.agent.no_agents)}
            </p>
          )
        }
      >
        {({ type, id, name }) => (
          <>
            <ActorAvatar actorType={type} actorId={id} size="sm" profileLink={false} />
            <span className="truncate">{name}</span>
          </>
        )}
      </ActorSections>
    </PropertyPicker>
  )
}
