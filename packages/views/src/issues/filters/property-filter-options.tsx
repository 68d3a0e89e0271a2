/*
 * Picks the filter controls for one custom property by its type. Scalar and list types go to the
 * typed filter, actor types get a searchable list of members, and the rest get a plain list of
 * values that ends with a row for "none". For the lists, the selected members are first turned
 * into string keys, so that the selection, the counts and the fixed values can all be matched
 * against the rows. The lists report one key at a time through `onToggle`, while the typed filter
 * replaces all members through `onSetValues`.
 */
import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { actorValue } from '@quorvel/core/issues/filters/actor-value.ts'
import {
  NO_PROPERTY_VALUE,
  type PropertyFilterMember,
  propertyFilterValueKey,
} from '@quorvel/core/issues/filters/property-filter.ts'
import { useNameMatch } from '@quorvel/core/lib/pinyin.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import {
  isActorPropertyType,
  isListPropertyType,
  isScalarPropertyType,
} from '@quorvel/core/properties/property-types.ts'
import { memberListOptions } from '@quorvel/core/workspace/members.ts'
import { useQuery } from '@tanstack/react-query'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { ColorDot } from '../../appearance/color-dot.tsx'
import { SubmenuPanel } from '../menu/submenu-panel.tsx'
import { PropertyTypedFilter } from './property-typed-filter.tsx'
import { FilterItems, type FilterValue, FilterValueList } from './value-list.tsx'

export interface PropertyFilterOptionsProps {
  property: Property
  /** The number of issues for each value, by the value's key. */
  counts?: ReadonlyMap<string, number> | undefined
  /**
   * A member is either a plain string or an object with an operator and a value.
   * `propertyFilterValueKey` turns both forms into a string.
   */
  selected: readonly PropertyFilterMember[]
  /** Adds or removes one member. */
  onToggle: (key: string) => void
  /** Replaces all members. */
  onSetValues: (members: PropertyFilterMember[]) => void
  /** The members that define the open built-in view. */
  fixedIds?: ReadonlySet<string> | undefined
  fixedTitle?: string | undefined
}

/**
 * The "none" member counts towards this limit because it is part of `selected`. With 49 members
 * `isFull` is false, with 50 it is true. Only the lists receive this flag, not the typed filter.
 */
const MAX_MEMBERS = 50

/** Menu items for filtering issues by a custom property. */
export function PropertyFilterOptions(props: PropertyFilterOptionsProps) {
  const { t } = useT('issues')
  const { property, selected, onToggle, counts, fixedIds, fixedTitle } = props
  // Has to stay below the hook call above and before `property.config.options` is read further
  // down, which is meant for types with options.
  if (isScalarPropertyType(property.type) || isListPropertyType(property.type))
    return <PropertyTypedFilter {...props} />
  const state = {
    selected: new Set(selected.map(propertyFilterValueKey)),
    counts,
    fixed: fixedIds,
    fixedTitle,
    isFull: selected.length >= MAX_MEMBERS,
    onToggle,
  }
  // Uses the same constant that is stored as a member, so this row can be toggled like any other
  // value.
  const none = { value: NO_PROPERTY_VALUE, label: t(($) => $.pickers.custom_property.none), isNone: true }
  // A component of its own, so that the query for the members runs only for actor properties.
  if (isActorPropertyType(property.type)) return <MemberOptions none={none} {...state} />
  // A checkbox has no configured options, so its two states are written out as the strings "true"
  // and "false". Options are identified by id, so a filter still matches after an option has been
  // renamed.
  const values: FilterValue[] =
    property.type === 'checkbox'
      ? [
          { value: 'true', label: t(($) => $.pickers.custom_property.true_label) },
          { value: 'false', label: t(($) => $.pickers.custom_property.false_label) },
        ]
      : property.config.options.map(({ id, name, color }) => ({
          value: id,
          label: name,
          icon: <ColorDot color={color} />,
        }))
  return <FilterItems values={[...values, none]} {...state} />
}

type MemberOptionsProps = Omit<Parameters<typeof FilterValueList>[0], 'groupsFor'> & { none: FilterValue }

/** Lists the signed-in user first. */
function MemberOptions({ none, ...state }: MemberOptionsProps) {
  // Undefined if nobody is signed in. `isMe` then matches no member, and the order stays as it was
  // loaded.
  const userId = useAuthStore(({ user }) => user?.id)
  const nameMatches = useNameMatch()
  const { data: members = [] } = useQuery(memberListOptions(useWorkspaceId()))
  const isMe = ({ user_id }: { user_id: string }) => user_id === userId
  // Both passes keep the relative order: Ann, me, Bob becomes me, Ann, Bob. They also build a new
  // array, so the cached query result isn't reordered.
  const ordered = [...members.filter(isMe), ...members.filter((member) => !isMe(member))]
  // The "none" row has a group of its own after the members and disappears as soon as something is
  // typed, because it isn't a name to search for.
  return (
    <SubmenuPanel>
      <FilterValueList
        groupsFor={(query) => [
          {
            values: ordered
              .filter(({ name }) => nameMatches(name, query))
              .map(({ user_id, name }) => ({
                value: actorValue({ type: 'member', id: user_id }),
                label: name,
                icon: <ActorAvatar actorType="member" actorId={user_id} size="sm" profileLink={false} />,
              })),
          },
          { values: query === '' ? [none] : [] },
        ]}
        {...state}
      />
    </SubmenuPanel>
  )
}
