import { useNameMatch } from '@quorvel/core/lib/pinyin.ts'
import type { ActorType } from '@quorvel/core/types/actor.ts'
import { Lock } from 'lucide-react'
import { Fragment, type ReactNode } from 'react'
import { ActorAvatar } from './actor-avatar.tsx'
import { NamesakeAddress } from './namesake-address.tsx'
import { LongList } from '../pickers/long-list.tsx'
import { PickerEmpty, PickerItem, PickerSection } from '../pickers/picker-item.tsx'

export interface ActorChoice {
  type: ActorType
  id: string
  name: string
  isPrivate?: boolean
  /** Why the actor can't be chosen. */
  obstacle?: string | undefined
}

export interface ActorSectionsProps<Choice extends ActorChoice> {
  /** Sections without a match are left out. A section without a label has no heading. */
  sections: readonly { label?: string; choices: readonly Choice[] }[]
  /** Only names that match are shown. */
  search?: string
  isSelected: (choice: Choice) => boolean
  onPick: (choice: Choice) => void
  /** Replaces the message for a list without results. */
  empty?: ReactNode
  /** Replaces the avatar and name in a row. */
  children?: (choice: Choice) => ReactNode
}

/** People, agents and squads under headings, for use in a picker. */
export function ActorSections<Choice extends ActorChoice>({
  sections,
  search = '',
  isSelected,
  onPick,
  empty = <PickerEmpty />,
  children = (choice) => <ActorChoiceLabel {...choice} />,
}: ActorSectionsProps<Choice>) {
  const nameMatches = useNameMatch()
  const found = sections
    .map(({ label, choices }) => ({ label, choices: choices.filter(({ name }) => nameMatches(name, search)) }))
    .filter(({ choices }) => choices.length > 0)
  if (found.length === 0) return empty
  return found.map(({ label, choices }) => {
    const rows = (
      <LongList entries={choices}>
        {(choice) => (
          <PickerItem
            key={`${choice.type}:${choice.id}`}
            selected={isSelected(choice)}
            disabled={choice.obstacle !== undefined}
            tooltip={choice.obstacle}
            truncationTooltip={choice.name}
            onClick={() => onPick(choice)}
          >
            {children(choice)}
            {choice.isPrivate && <Lock size={12} className="ml-auto text-muted-foreground" />}
          </PickerItem>
        )}
      </LongList>
    )
    if (!label) return <Fragment key="">{rows}</Fragment>
    return (
      <PickerSection key={label} label={label}>
        {rows}
      </PickerSection>
    )
  })
}

/** An avatar and a name. Namesakes also show their address, below the name and within the usual height of a row. */
export const ActorChoiceLabel = ({ type, id, name }: ActorChoice) => (
  <>
    <ActorAvatar actorType={type} actorId={id} size="xs" showStatusDot profileLink={false} />
    <span className="-my-1 flex min-w-0 flex-col [&>:nth-child(2)]:-mt-1">
      <span className="truncate">{name}</span>
      <NamesakeAddress type={type} id={id} />
    </span>
  </>
)
