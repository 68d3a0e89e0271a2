import { docDetailOptions, isDocNotFound } from '@quorvel/core/docs/doc-data.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useQuery } from '@tanstack/react-query'
import { DocEditor } from './doc-editor.tsx'
import { DocNotFound } from './doc-not-found.tsx'
import { DocPageSkeleton } from './doc-page-skeleton.tsx'
import { useLiveInfoSettled } from './use-live-info-settled.ts'

export function DocPageContent({ docId }: { docId: string }) {
  const { t } = useT('docs')
  const ws = useWorkspaceId()
  const { data: doc, error, isFetching, refetch } = useQuery({ ...docDetailOptions(ws, docId), enabled: ws !== '' })
  const isSettled = useLiveInfoSettled(docId)
  // The error is checked first, because a deleted document is still in the cache.
  if (isDocNotFound(error)) return <DocNotFound docId={docId} />
  if (doc && isSettled) return <DocEditor key={`${ws}:${docId}`} doc={doc} />
  return (
    <DocPageSkeleton docId={docId}>
      {error && !doc && (
        <Button variant="outline" className="self-start" loading={isFetching} onClick={() => void refetch()}>
          {t(($) => $.editor.retry)}
        </Button>
      )}
    </DocPageSkeleton>
  )
}
