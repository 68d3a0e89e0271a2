import type { AppCatalogEntry } from '@quorvel/core/api/endpoints/connected-apps.ts'
import { buildAppDirectory, type DirectoryApp } from '@quorvel/core/connected-apps/app-directory.ts'
import { appCatalogOptions, appsOverviewOptions } from '@quorvel/core/connected-apps/queries.ts'
import { useViewerAppsOverview } from '@quorvel/core/connected-apps/viewer-apps.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { groupAppsByCategory, useAppCategoryLabel } from './categories.ts'

const noEntries: readonly AppCatalogEntry[] = []

/**
 * Returns the data of the app directory. Lists and search texts are only computed when the data changes, not on every
 * key press.
 */
export function useAppDirectory() {
  const ws = useWorkspaceId()
  const overviewQuery = useQuery(appsOverviewOptions(ws))
  const catalogQuery = useQuery(appCatalogOptions(ws))
  const overview = useViewerAppsOverview(ws, overviewQuery.data)
  const { userId: viewerId } = useCurrentMember(ws)
  const catalog = catalogQuery.data?.apps ?? noEntries
  const labels = useAppCategoryLabel()

  const directory = useMemo(
    () => overview && buildAppDirectory({ overview, catalog, viewerId }),
    [overview, catalog, viewerId],
  )
  const categories = useMemo(() => groupAppsByCategory(directory?.all.filter(({ entry }) => entry) ?? []), [directory])
  const searchTexts = useMemo(
    () =>
      new Map(
        directory?.all.map((app) => [
          app.slug,
          `${app.name}\n${app.slug}\n${labels.entry(app.entry) ?? ''}`.toLocaleLowerCase(),
        ]),
      ),
    [directory, labels],
  )
  /** The apps that are in use or requested. Those that need attention come first. */
  const current = useMemo(() => {
    if (!directory) return []
    const isCurrent = ({ inUse, request }: DirectoryApp) => inUse || request !== undefined
    const asked = directory.all.filter(({ inUse, request, needsAttention }) => !inUse && request && !needsAttention)
    return [
      ...directory.attention.filter(isCurrent),
      ...directory.inUse.filter(({ needsAttention }) => !needsAttention),
      ...asked,
    ]
  }, [directory])
  return { overviewQuery, catalogQuery, overview, catalog, directory, categories, searchTexts, current }
}
