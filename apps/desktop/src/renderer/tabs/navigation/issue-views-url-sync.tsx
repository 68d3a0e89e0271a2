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
 * Keeps the `view` in an issue page's address and the view that the page shows the same. The address wins when the page opens and
 * whenever it changes; else it follows the page.
 */
export function IssueViewUrlSync({ scope, children }: { scope: IssueViewScope; children: ReactNode }) {
  const containerKey = issueViewContainerKey(useWorkspaceId(), scope)
  const navigation = useNavigation()
  const { pathname } = navigation
  const urlView = navigation.searchParams.get('view') || null
  const activeView = useActiveIssueViewStore((state) => state.active[containerKey] ?? null)
  const setActive = useActiveIssueViewStore((state) => state.setActive)
  /** The address's view that the page took over last; nothing yet while it opens. */
  const adopted = useRef<string | null | undefined>(undefined)
  // The window's address may belong to the next page already while this one is still there.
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
    // Read afresh: the address may have been taken over since this was rendered.
    const view = useActiveIssueViewStore.getState().active[containerKey] ?? null
    if (page.current.pathname !== navigation.pathname || view === adopted.current) return
    const search = new URLSearchParams(navigation.searchParams)
    if (view === null) search.delete('view')
    else search.set('view', view)
    const query = search.toString()
    navigation.replace(navigation.pathname + (query && `?${query}`) + navigation.hash)
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- a newly chosen view is what it waits for
  }, [activeView, containerKey, navigation])

  return isAdopting ? null : children
}

/** The same for a project's page, whose views are those of the project in its route. */
export function ProjectViewUrlSync({ children }: { children: ReactNode }) {
  const { id = '' } = useParams()
  return (
    <IssueViewUrlSync key={id} scope={{ scope_type: 'project', scope_id: id }}>
      {children}
    </IssueViewUrlSync>
  )
}
