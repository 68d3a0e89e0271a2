import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { TriangleAlert } from 'lucide-react'
import { ObjectSectionEmpty } from '../../layout/object-page/object-section.tsx'

/** Shown if a list couldn't be loaded, because an empty state would be wrong. */
export function SectionFailure({ text, onRetry }: { text: string; onRetry: () => void }) {
  const { t } = useT('autopilots')
  return (
    <div role="alert">
      <ObjectSectionEmpty
        icon={TriangleAlert}
        description={text}
        action={
          <Button variant="outline" size="sm" onClick={onRetry}>
            {t(($) => $.page.retry)}
          </Button>
        }
      />
    </div>
  )
}
