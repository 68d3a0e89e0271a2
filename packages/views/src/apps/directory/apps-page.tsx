/*
 * Chooses between the app directory and a notice that apps are unavailable. The directory, along
 * with its queries, is mounted only if the integration is available.
 */
import { useComposioAvailable } from '@quorvel/core/connected-apps/availability.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Plug } from 'lucide-react'
import { CollectionPageHeader } from '../../layout/collection-list/collection-page-header.tsx'
import { CollectionPageState } from '../../layout/collection-list/collection-page-state.tsx'
import { AppsDirectory } from './apps-directory.tsx'

/** The page with the apps that agents can use, and the connected accounts. */
export function AppsPage() {
  const { t } = useT('settings')
  if (useComposioAvailable()) return <AppsDirectory />
  return (
    <div className="flex h-full flex-col">
      <AppsPageHeader />
      <CollectionPageState className="flex-1" icon={Plug} title={t(($) => $.connected_apps.hub.unavailable)} />
    </div>
  )
}

/**
 * Has no search field, unlike the directory, which renders its own header with one.
 */
export function AppsPageHeader() {
  const { t } = useT('layout')
  return <CollectionPageHeader icon={Plug} title={t(($) => $.nav.apps)} />
}
