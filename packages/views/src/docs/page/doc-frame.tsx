import type { DocFolder } from '@quorvel/core/api/endpoints/docs.ts'
import { docTreeOptions } from '@quorvel/core/docs/doc-data.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { useQuery } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { BreadcrumbHeader } from '../../layout/breadcrumb-header.tsx'

export const docTitleClass = 'text-title-lg text-pretty wrap-anywhere'

/** From the top level down to the folder itself. */
export function folderAncestry(folders: readonly DocFolder[], folderId: string | null | undefined): DocFolder[] {
  const found: DocFolder[] = []
  for (let id = folderId; id; id = found[0]?.parentId) {
    const folder = folders.find((held) => held.id === id)
    if (!folder || found.includes(folder)) break
    found.unshift(folder)
  }
  return found
}

/** What the tree of all documents tells of one. */
export function useDocSummary(docId: string) {
  const { data } = useQuery(docTreeOptions(useWorkspaceId()))
  const summary = data?.docs.find(({ id }) => id === docId)
  return { summary, folders: folderAncestry(data?.folders ?? [], summary?.folderId) }
}

interface DocFrameProps {
  docId: string
  /** Known before the tree is, where the document itself is. */
  title?: string
  actions?: ReactNode
  busy?: boolean
  children: ReactNode
}

/** Header and reading column, the same while a document loads and once it is there. */
export function DocFrame({ docId, title: given, actions, busy, children }: DocFrameProps) {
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
      <div className="min-h-0 flex-1 overflow-y-auto [scrollbar-gutter:stable]">
        <div
          aria-busy={busy || undefined}
          className="mx-auto flex min-h-full w-full max-w-180 flex-col gap-3 px-6 pt-10 pb-24"
        >
          {children}
        </div>
      </div>
    </div>
  )
}
