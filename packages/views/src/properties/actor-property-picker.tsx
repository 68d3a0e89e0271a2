/*
 * Lets the user choose workspace members as the value of an actor property, with one component for
 * the single and the multiple type. The members are filtered by the search text, and a click turns
 * the member's id into an actor reference that goes to `onChange`; saving is left to the caller.
 * For a single value the click also closes the picker, while for several it stays open for further
 * toggling.
 */
import { useNameMatch } from '@quorvel/core/lib/pinyin.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { formatActorRef } from '@quorvel/core/types/actor.ts'
import { memberListOptions } from '@quorvel/core/workspace/members.ts'
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { ActorAvatar } from '../actors/actor-avatar.tsx'
import { LongList } from '../pickers/long-list.tsx'
import { PickerEmpty, PickerItem, PickerSection } from '../pickers/picker-item.tsx'
import { PropertyPicker } from '../pickers/property-picker.tsx'
import { StateBox } from '../pickers/state-box.tsx'
import type { PropertyInputProps } from './custom-property-value-input.tsx'
import { listOf, MAX_ACTORS, sharedState, withToggled } from './property-types.ts'

/** Picks one or several members of the workspace. */
export function ActorPropertyPicker({ property, value, partly, onChange, emptyRow, ...place }: PropertyInputProps) {
  const { t } = useT('issues')
  const [search, setSearch] = useState('')
  const nameMatches = useNameMatch()
  const ws = useWorkspaceId()
  // The real workspace id goes into the query options only while the picker is open. Until there
  // is data, `members` is empty and the picker shows its empty state.
  const { data: members = [] } = useQuery(memberListOptions(place.open ? ws : ''))
  const isMultiple = property.type === 'multi_actor'
  // A single value is wrapped so that both types can use `includes` below. An unset value becomes
  // `[undefined]`, which matches no key.
  const chosen = isMultiple ? listOf(value) : [value]
  const shown = members.filter(({ name }) => nameMatches(name, search))
  const choose = (key: string) => {
    void onChange(isMultiple ? withToggled(value, key) : key)
    if (!isMultiple) place.onOpenChange(false)
  }
  return (
    <PropertyPicker
      {...place}
      align="start"
      width="w-56"
      multiple={isMultiple}
      searchable
      searchPlaceholder={t(($) => $.pickers.custom_property.actor_search_placeholder)}
      onSearchChange={setSearch}
    >
      {emptyRow}
      {shown.length > 0 ? (
        <PickerSection label={t(($) => $.pickers.assignee.members_group)}>
          <LongList entries={shown}>
            {({ user_id, name }) => {
              // Values hold actor references and not bare user ids, so the same key serves for
              // comparing and for choosing.
              const key = formatActorRef('member', user_id)
              // Also exempts a row from the limit: once MAX_ACTORS are chosen, the other rows are
              // disabled, but a chosen one can still be clicked.
              const isChosen = chosen.includes(key)
              return (
                <PickerItem
                  key={key}
                  selected={isChosen}
                  mark={isMultiple && partly && <StateBox state={sharedState(value, partly, key)} />}
                  disabled={isMultiple && chosen.length >= MAX_ACTORS && !isChosen}
                  onClick={() => choose(key)}
                >
                  <ActorAvatar actorType="member" actorId={user_id} size="xs" profileLink={false} />
                  <span className="truncate">{name}</span>
                </PickerItem>
              )
            }}
          </LongList>
        </PickerSection>
      ) : (
        <PickerEmpty />
      )}
    </PropertyPicker>
  )
}
