/*
 * Adapts a directory entry to the shared actor row: the agent supplies id and name, availability
 * and runtime label become the detail text, and the remaining props pass through unchanged.
 */
import type { ReactNode } from 'react'
import { ActorRow, AgentPresenceText } from '../shell/result-rows.tsx'
import type { AgentEntry } from './actor-directory.ts'

interface AgentRowProps {
  entry: AgentEntry
  value: string
  query: string
  trailing?: ReactNode
  onSelect: () => void
}

/** Shows an agent with its availability. */
export const AgentRow = ({ entry: { agent, availability, runtimeLabel }, ...row }: AgentRowProps) => (
  <ActorRow
    {...row}
    actorType="agent"
    actorId={agent.id}
    name={agent.name}
    showStatusDot
    detail={<AgentPresenceText availability={availability} runtimeLabel={runtimeLabel} />}
  />
)
