import {
  issueViewContainerKey,
  useActiveIssueViewStore,
  type IssueViewScope,
} from '@quorvel/core/paths/active-issue-view.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useNavigation } from '@quorvel/views/navigation/navigation-context.tsx'
import { useEffect, useLayoutEffect, useRef, useState, type ReactNode } from 'react'
import { useParams } from 'react-router'

/**
 * Synchronises the `view` parameter in the URL of an issue page with the selected view. The URL wins when the page
 * opens and when the URL changes. Otherwise the URL follows the selection.
 */
export function IssueViewUrlSync({ scope, children }: { scope: IssueViewScope; children: ReactNode }) {
  const containerKey = issueViewContainerKey(useWorkspaceId(), scope)
  const navigation = useNavigation()
  const { pathname } = navigation
  const urlView = navigation.searchParams.get('view') || null
  const activeView = useActiveIssueViewStore((state) => state.active[containerKey] ?? null)
  const setActive = useActiveIssueViewStore((state) => state.setActive)
  /** The last view taken from the URL; undefined until the page has opened. */
  const adopted = useRef<string | null | undefined>(undefined)
  // While the next page loads, the URL already belongs to it. So the page remembers its own path.
  const page = useRef({ containerKey, pathname })
  const [isAdopting, setAdopting] = useState(urlView !== null && urlView !== activeView)

  useLayoutEffect(() => {
    if (page.current.containerKey !== containerKey) page.current = { containerKey, pathname }
    if (page.current.pathname !== pathname || adopted.current === urlView) return
    const isOpening = adopted.current === undefined
    adopted.current = urlView
    if (!isOpening || urlView !== null) setActive(containerKey, urlView)
    setAdopting(false)
  }, [containerKey, urlView, pathname, setActive])

  useEffect(() => {
    // Read from the store, because the layout effect above may have changed it since this render.
    const view = useActiveIssueViewStore.getState().active[containerKey] ?? null
    if (page.current.pathname !== navigation.pathname || view === adopted.current) return
    const search = new URLSearchParams(navigation.searchParams)
    if (view === null) search.delete('view')
    else search.set('view', view)
    const query = search.toString()
    navigation.replace(navigation.pathname + (query && `?${query}`) + navigation.hash)
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- must also run when `activeView` changes
  }, [activeView, containerKey, navigation])

  return isAdopting ? null : children
}

/** Keeps the selected view of a project's issues and the `view` parameter of its URL in sync. */
export function ProjectViewUrlSync({ children }: { children: ReactNode }) {
  const { id = '' } = useParams()
  return (
    <IssueViewUrlSync key={id} scope={{ scope_type: 'project', scope_id: id }}>
      {children}
    </IssueViewUrlSync>
  )
}
