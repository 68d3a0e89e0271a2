import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { squadBriefsOptions } from '@quorvel/core/squads/squad-queries.ts'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { Tabs, TabsList, TabsTrigger } from '@quorvel/ui/components/tabs.tsx'
import { useQuery } from '@tanstack/react-query'
import { Bot } from 'lucide-react'
import { useState } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { ObjectSection, ObjectSectionCard, ObjectSectionEmpty } from '../../layout/object-page/object-section.tsx'

/** Shows the instructions about the squad that the server gives to each agent. Only for users who can change the squad. */
export function SquadBriefsSection({ squadId }: { squadId: string }) {
  const { t } = useT('squads')
  const { getActorName } = useActorName()
  const { data: briefs = [], isPending } = useQuery(squadBriefsOptions(useWorkspaceId(), squadId))
  const [chosenId, setChosenId] = useState<string>()
  const selected =
    briefs.find(({ member_id }) => member_id === chosenId) ?? briefs.find(({ is_leader }) => !is_leader) ?? briefs[0]
  return (
    <ObjectSection title={t(($) => $.handoff.brief_title)} count={t(($) => $.handoff.brief_hint)}>
      {isPending ? (
        <Skeleton className="h-32 w-full" />
      ) : selected ? (
        <ObjectSectionCard>
          <Tabs value={selected.member_id} className="px-3 py-2">
            <TabsList aria-label={t(($) => $.handoff.brief_title)} className="flex-wrap">
              {briefs.map(({ member_id }) => (
                <TabsTrigger key={member_id} value={member_id} onClick={() => setChosenId(member_id)}>
                  <ActorAvatar actorType="agent" actorId={member_id} size="xs" profileLink={false} />
                  {getActorName('agent', member_id)}
                </TabsTrigger>
              ))}
            </TabsList>
          </Tabs>
          <pre className="max-h-80 overflow-y-auto px-4 py-3 font-mono text-caption whitespace-pre-wrap">
            {selected.brief}
          </pre>
        </ObjectSectionCard>
      ) : (
        <ObjectSectionEmpty icon={Bot} description={t(($) => $.handoff.brief_empty)} />
      )}
    </ObjectSection>
  )
}
