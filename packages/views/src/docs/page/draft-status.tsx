import type { DocDraft, DocDraftView } from '@quorvel/core/docs/doc-draft.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { TriangleAlert } from 'lucide-react'

interface DraftNoticeProps {
  status: DocDraftView['status']
  draft: DocDraft
}

/**
 * A notice that the draft couldn't be saved, with actions to solve the problem. It is rendered in the space above the
 * title, so that it doesn't move the text while somebody clicks into it.
 */
export function DraftNotice({ status, draft }: DraftNoticeProps) {
  const { t } = useT('docs')
  if (status !== 'conflict' && status !== 'error') return null
  const isConflict = status === 'conflict'
  return (
    <div
      role="status"
      className="sticky top-1 z-1 -mt-9 -mb-2 flex min-h-8 flex-wrap items-center gap-x-3 gap-y-1 rounded-md bg-warning-wash pr-1 pl-3 text-label font-normal"
    >
      <TriangleAlert size={14} aria-hidden className="flex-none text-warning" />
      <span className="min-w-40 flex-1">{isConflict ? t(($) => $.editor.conflict) : t(($) => $.editor.not_saved)}</span>
      <Button variant="outline" size="xs" onClick={() => void (isConflict ? draft.reload() : draft.retry())}>
        {isConflict ? t(($) => $.editor.reload) : t(($) => $.editor.retry)}
      </Button>
    </div>
  )
}
