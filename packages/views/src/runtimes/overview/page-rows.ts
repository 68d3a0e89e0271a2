import type { QoderConnection } from '@quorvel/core/api/endpoints/qoder.ts'
import { qoderIsOnline } from '@quorvel/core/runtimes/qoder-queries.ts'
import type { RuntimeMachine } from '@quorvel/core/runtimes/runtime-machines.ts'
import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import type { CollectionGroup } from '../../layout/collection-list/collection-types.ts'
import { COMING_SOON_SERVICES, type ComingSoonService } from './coming-soon.ts'

export type RuntimesPageRow =
  | { kind: 'machine'; id: string; machine: RuntimeMachine; agentCount: number }
  | { kind: 'action'; id: string; icon: LucideIcon; title: string; description: string; control: ReactNode }
  | { kind: 'qoder'; id: string; connection: QoderConnection; agentCount: number }
  | { kind: 'coming-soon'; id: string; service: ComingSoonService }

export type StatusFilter = 'all' | 'online' | 'offline'

interface PageContent {
  /** The workspace's machines, without those of the hosted service. */
  machines: readonly RuntimeMachine[]
  connection: QoderConnection | undefined
}

const isOnline = ({ health }: RuntimeMachine) => health === 'online'

/** Counts the entries for each status filter. A hosted service only counts if it is connected. */
export function countStatuses({ machines, connection }: PageContent): Record<StatusFilter, number> {
  const all = machines.length + (connection?.configured ? 1 : 0)
  const online = machines.filter(isOnline).length + (connection && qoderIsOnline(connection) ? 1 : 0)
  return { all, online, offline: all - online }
}

interface GroupOptions extends PageContent {
  filter: StatusFilter
  /** Rows that offer ways to add a runtime. Shown while there are no machines. */
  actions: readonly RuntimesPageRow[]
  agentCountOf: (machine: RuntimeMachine) => number
  qoderAgentCount: number
  labels: { machines: string; cloud: string }
}

/** Returns the grouped rows of the runtimes page. Returns no groups if the filter matches nothing. */
export function buildPageGroups({
  machines,
  connection,
  filter,
  actions,
  agentCountOf,
  qoderAgentCount,
  labels,
}: GroupOptions): CollectionGroup<RuntimesPageRow>[] {
  const isFiltering = filter !== 'all'
  const matches = (online: boolean) => !isFiltering || online === (filter === 'online')
  const visible = machines.filter((machine) => matches(isOnline(machine)))
  const qoder: RuntimesPageRow[] =
    connection && (!isFiltering || (connection.configured && matches(qoderIsOnline(connection))))
      ? [{ kind: 'qoder', id: 'qoder', connection, agentCount: qoderAgentCount }]
      : []
  if (isFiltering && visible.length === 0 && qoder.length === 0) return []
  const machineRows = visible.map((machine): RuntimesPageRow => ({
    kind: 'machine',
    id: machine.id,
    machine,
    agentCount: agentCountOf(machine),
  }))
  const comingSoon = COMING_SOON_SERVICES.map((service): RuntimesPageRow => ({
    kind: 'coming-soon',
    id: `soon:${service.provider}`,
    service,
  }))
  return [
    {
      key: 'machines',
      label: labels.machines,
      count: machines.length,
      rows: [...machineRows, ...(isFiltering || machines.length > 0 ? [] : actions)],
    },
    {
      key: 'cloud',
      label: labels.cloud,
      count: connection?.configured ? 1 : 0,
      rows: [...qoder, ...(isFiltering ? [] : comingSoon)],
    },
  ]
}
