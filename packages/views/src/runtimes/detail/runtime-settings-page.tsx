import { useNow } from '@quorvel/core/agents/use-now.ts'
import { decodeRouteParam } from '@quorvel/core/paths/tab-url.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { QODER_PROVIDER, resolveRuntimeSettingsTarget } from '@quorvel/core/runtimes/machine-locator.ts'
import { runtimeListOptions } from '@quorvel/core/runtimes/runtime-list.ts'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { ObjectPage } from '../../layout/object-page/object-page.tsx'
import { MachineFailure, RuntimeBodySkeleton, RuntimeNotFound, useRuntimesSegment } from '../machine/page-states.tsx'
import { QoderDetailPage } from '../qoder/qoder-detail-page.tsx'
import { RuntimeDetail } from './runtime-detail.tsx'

interface RuntimeSettingsPageProps {
  /** The id from the URL: of the machine or, in older links, of one of its runtimes. */
  machineId: string
  runtimeId: string
}

/** The page of a single runtime of a machine. */
export function RuntimeSettingsPage({ machineId, runtimeId }: RuntimeSettingsPageProps) {
  const paths = useWorkspacePaths()
  const segment = useRuntimesSegment()
  const now = useNow()
  const { data: runtimes, error, isPending, refetch } = useQuery(runtimeListOptions(useWorkspaceId()))
  const [deletedId, setDeletedId] = useState<string>()
  const locator = decodeRouteParam(machineId)
  const target = runtimes && resolveRuntimeSettingsTarget(runtimes, locator, decodeRouteParam(runtimeId), now)
  // After a deletion here, the next page may still be loading when the runtime is already gone from the list.
  if (isPending || (runtimes && !target && deletedId === runtimeId))
    return (
      <ObjectPage type="runtime" segments={[segment]} leaf={<Skeleton className="h-3.5 w-28 rounded-full" />}>
        <RuntimeBodySkeleton />
      </ObjectPage>
    )
  if (!runtimes) return <MachineFailure error={error} onRetry={() => void refetch()} />
  if (!target) return <RuntimeNotFound />
  const { machine, runtime } = target
  if (runtime.provider === QODER_PROVIDER) return <QoderDetailPage />
  return (
    <RuntimeDetail
      runtime={runtime}
      machineHref={paths.runtimeDetail(locator)}
      machineLabel={machine.title}
      onDeleted={() => setDeletedId(runtimeId)}
      // Uses the machine's id, because `locator` can be the id of the deleted runtime, whose URL no longer works.
      afterDeleteHref={machine.runtimes.length > 1 ? paths.runtimeDetail(machine.id) : paths.runtimes()}
    />
  )
}
