import { docTreeOptions } from '@quorvel/core/docs/doc-data.ts'
import { folderAncestry } from '@quorvel/core/docs/doc-tree.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { useQuery } from '@tanstack/react-query'
import type { ReactNode, Ref } from 'react'
import { BreadcrumbHeader } from '../../layout/breadcrumb-header.tsx'

/** The key under which a document's scroll position is restored. */
export const DOC_SCROLL_KEY = 'doc'

export const docTitleClass = 'text-title-lg text-pretty wrap-anywhere'

/** Returns the document's entry in the cached tree, and its folders from the top level down. */
export function useDocSummary(docId: string) {
  const { data } = useQuery(docTreeOptions(useWorkspaceId()))
  const summary = data?.docs.find(({ id }) => id === docId)
  return { summary, folders: folderAncestry(data?.folders ?? [], summary?.folderId) }
}

interface DocFrameProps {
  docId: string
  /** The document's title. Defaults to the one in the cached tree. */
  title?: string
  actions?: ReactNode
  busy?: boolean
  /** Rendered beside the text if the window is wide enough. */
  outline?: ReactNode
  /** Rendered at the page's right edge, at full height. */
  drawer?: ReactNode
  /** A ref for the scroll container. */
  scrollRef?: Ref<HTMLDivElement>
  children: ReactNode
}

/**
 * The layout of a document's page, with a header and a column for the text. The loading state uses it too, so that
 * nothing moves when the document has loaded.
 */
export function DocFrame(props: DocFrameProps) {
  const { docId, title: given, actions, busy, outline, drawer, scrollRef, children } = props
  const { t } = useT('docs')
  const paths = useWorkspacePaths()
  const { summary, folders } = useDocSummary(docId)
  const title = given ?? summary?.title
  return (
    <div className="flex h-full min-h-0 flex-col">
      <BreadcrumbHeader
        segments={[
          { href: paths.docs(), label: t(($) => $.kb) },
          ...folders.map((folder) => ({
            href: paths.docFolder(folder.id),
            label: folder.title || t(($) => $.untitled),
            className: 'max-w-40',
          })),
        ]}
        leaf={
          title === undefined ? (
            <Skeleton className="h-3 w-24" />
          ) : (
            <span className="truncate font-medium">{title || t(($) => $.untitled)}</span>
          )
        }
        actions={actions}
      />
      <div className="flex min-h-0 flex-1">
        <div
          ref={scrollRef}
          // Not while loading, because leaving the page would replace the saved position with that of the placeholder.
          data-tab-scroll-root={busy ? undefined : DOC_SCROLL_KEY}
          className="@container/doc min-w-0 flex-1 overflow-y-auto [scrollbar-gutter:stable]"
        >
          <div className="grid min-h-full grid-cols-[minmax(0,1fr)_minmax(0,45rem)_minmax(0,1fr)]">
            <div className="hidden justify-end pt-12 pl-4 @min-[64rem]/doc:flex">
              <div className="w-48 max-w-full">{outline}</div>
            </div>
            <div
              aria-busy={busy || undefined}
              className="col-start-2 flex min-w-0 flex-col gap-3 px-6 pt-10 @max-[45rem]/doc:col-span-3 @max-[45rem]/doc:col-start-1"
            >
              {children}
            </div>
          </div>
        </div>
        {drawer}
      </div>
    </div>
  )
}
