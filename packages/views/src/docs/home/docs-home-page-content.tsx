import { docTreeOptions } from '@quorvel/core/docs/doc-data.ts'
import { branchesOf } from '@quorvel/core/docs/doc-tree.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { PageHeader } from '@quorvel/ui/components/page-header.tsx'
import { isTruncated, TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { useQuery } from '@tanstack/react-query'
import { FileText, Folder } from 'lucide-react'
import { useMemo, type ReactNode } from 'react'
import { AppLink } from '../../navigation/app-link.tsx'
import { useWarmRoute } from '../../navigation/use-warm-route.ts'
import { useRestoredScrollRef } from '../../platform/scroll-restoration.tsx'
import { usePrefetchDoc, type DocLinkHandlers } from '../tree/use-prefetch-doc.ts'

const SCROLL_KEY = 'docs'

/** Lists the direct contents of a folder, or of the top level. */
export function DocsHomePageContent({ folderId = null }: { folderId?: string | null }) {
  const { t } = useT('docs')
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  const { data: tree, isLoadingError, isFetching, refetch } = useQuery({ ...docTreeOptions(ws), enabled: ws !== '' })
  const prefetch = usePrefetchDoc()
  const restoreScroll = useRestoredScrollRef(SCROLL_KEY)
  const level = useMemo(() => tree && branchesOf(tree)(folderId), [tree, folderId])
  const firstDoc = level?.docs[0] ?? tree?.docs[0]
  useWarmRoute('doc', firstDoc && paths.docDetail(firstDoc.id))
  const title = folderId ? (tree?.folders.find(({ id }) => id === folderId)?.title ?? '') : t(($) => $.kb)

  const content = () => {
    if (isLoadingError)
      return (
        <Button variant="outline" className="self-start" loading={isFetching} onClick={() => void refetch()}>
          {t(($) => $.editor.retry)}
        </Button>
      )
    if (!level) return <p className="text-body text-muted-foreground">{t(($) => $.history.loading)}</p>
    if (level.folders.length + level.docs.length === 0)
      return <p className="text-body text-muted-foreground">{t(($) => $.tree.empty)}</p>
    return (
      <ul className="-mx-3 flex flex-col">
        {level.folders.map((folder) => (
          <LevelRow
            key={folder.id}
            href={paths.docFolder(folder.id)}
            icon={<Folder size={16} />}
            label={folder.title || t(($) => $.untitled)}
          />
        ))}
        {level.docs.map((doc) => (
          <LevelRow
            key={doc.id}
            href={paths.docDetail(doc.id)}
            icon={<FileText size={16} />}
            label={doc.title || t(($) => $.untitled)}
            handlers={prefetch(doc.id)}
          />
        ))}
      </ul>
    )
  }
  return (
    <div className="flex h-full min-h-0 flex-col">
      <PageHeader>
        <TruncatedTooltip content={title} side="bottom" focusable>
          <h1 className="min-w-0 truncate text-title-sm">{title}</h1>
        </TruncatedTooltip>
      </PageHeader>
      <div
        ref={restoreScroll}
        data-tab-scroll-root={SCROLL_KEY}
        className="min-h-0 flex-1 overflow-y-auto [scrollbar-gutter:stable]"
      >
        <div className="mx-auto flex w-full max-w-180 flex-col px-6 py-8">{content()}</div>
      </div>
    </div>
  )
}

interface LevelRowProps {
  href: string
  icon: ReactNode
  label: string
  handlers?: DocLinkHandlers
}

const LevelRow = ({ href, icon, label, handlers }: LevelRowProps) => (
  <li>
    <DeferredTooltip
      content={label}
      shouldOpen={isTruncated}
      trigger={
        <AppLink
          href={href}
          newTabTitle={label}
          {...handlers}
          className="flex h-9 items-center gap-3 rounded-md px-3 text-body focus-inset hover:bg-surface-hover [&>svg]:flex-none [&>svg]:text-muted-foreground"
        >
          {icon}
          <span className="min-w-0 flex-1 truncate">{label}</span>
        </AppLink>
      }
    />
  </li>
)
