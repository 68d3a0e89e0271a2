import { useT } from '@quorvel/core/lib/use-t.ts'
import { Notice } from '@quorvel/ui/components/notice.tsx'
import { TriangleAlert } from 'lucide-react'

/** Warns in a form with a save button that somebody else has changed the text since the person began to edit it. */
export function TextConflictNotice() {
  const { t } = useT('issues')
  return (
    <Notice tone="warning" icon={<TriangleAlert />}>
      {t(($) => $.detail.text_conflict)}
    </Notice>
  )
}
