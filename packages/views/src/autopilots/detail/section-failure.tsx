import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { TriangleAlert } from 'lucide-react'
import { ObjectSectionEmpty } from '../../layout/object-page/object-section.tsx'

/** Stands in for a list that could not be loaded. An empty state would claim that there is nothing. */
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
