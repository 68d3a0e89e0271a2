/*
 * Renders a searchable list of members and agents in which a click switches one's subscription to
 * an issue. The search text is the only state declared here: subscriptions come in as props and
 * changes leave through `toggleSubscriber`, so a row's mark changes only when the caller passes a
 * new `subscribers` list. Each render builds the two groups anew, filters them by the search, and
 * leaves out a group without matches.
 */
import { useNameMatch } from '@quorvel/core/lib/pinyin.ts'
import type { Lookup } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { IssueSubscriber } from '@quorvel/core/types/issue.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { useState, type ReactNode } from 'react'
import { ActorAvatar } from '../../../actors/actor-avatar.tsx'
import { LongList } from '../../../pickers/long-list.tsx'
import { PickerItem, PickerSection } from '../../../pickers/picker-item.tsx'
import { PickerPanel } from '../../../pickers/picker-panel.tsx'

interface SubscriberPopoverContentProps {
  members: readonly Member[]
  agents: readonly Agent[]
  subscribers: readonly IssueSubscriber[]
  /**
   * `isSubscribed` is the state before the click, not the wanted one.
   */
  toggleSubscriber: (id: string, type: IssueSubscriber['user_type'], isSubscribed: boolean) => void
  togglesDisabled: boolean
  /** Looks up texts of the namespace "issues". */
  t: Lookup
  header?: ReactNode
}

export function SubscriberPopoverContent({
  members,
  agents,
  subscribers,
  toggleSubscriber,
  togglesDisabled,
  t,
  header,
}: SubscriberPopoverContentProps) {
  const [search, setSearch] = useState('')
  const nameMatches = useNameMatch()
  // The two reversals around the Map remove repeated user ids: an id keeps the place of its last
  // entry and the name of its first. For example, A1, B, A2 becomes B, A1, because a Map keeps the
  // position of a key's first insertion but the value of its latest. Archived agents are left out
  // even if they are subscribed.
  const groups = [
    {
      type: 'member',
      label: t(($) => $.detail.members_group),
      actors: [...new Map(members.toReversed().map(({ user_id, name }) => [user_id, { id: user_id, name }])).values()]
        .toReversed()
        .filter(({ name }) => nameMatches(name, search)),
    },
    {
      type: 'agent',
      label: t(($) => $.detail.agents_group),
      actors: agents.filter(({ archived_at, name }) => !archived_at && nameMatches(name, search)),
    },
  ] as const
  return (
    <PickerPanel
      searchable
      autoFocusSearch
      multiple
      searchPlaceholder={t(($) => $.detail.change_subscribers_placeholder)}
      onSearchChange={setSearch}
      header={header}
    >
      {groups.map(
        ({ type, label, actors }) =>
          actors.length > 0 && (
            <PickerSection key={type} label={label}>
              <LongList entries={actors}>
                {({ id, name }) => {
                  // Compares the type as well as the id, so that an agent's entry can't mark a
                  // member with an equal id.
                  const isSubscribed = subscribers.some((each) => each.user_type === type && each.user_id === id)
                  return (
                    <PickerItem
                      key={id}
                      selected={isSubscribed}
                      disabled={togglesDisabled}
                      onClick={() => toggleSubscriber(id, type, isSubscribed)}
                    >
                      <ActorAvatar actorType={type} actorId={id} size="sm" showStatusDot profileLink={false} />
                      <span className="truncate">{name}</span>
                    </PickerItem>
                  )
                }}
              </LongList>
            </PickerSection>
          ),
      )}
      {groups.every(({ actors }) => actors.length === 0) && (
        <p className="px-2 py-3 text-center text-label font-normal text-muted-foreground">
          {t(($) => $.detail.no_subscribers_results)}
        </p>
      )}
    </PickerPanel>
  )
}
