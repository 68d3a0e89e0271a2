import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { TriangleAlert } from 'lucide-react'
import { ObjectSectionEmpty } from '../../layout/object-page/object-section.tsx'

/** In place of a section's content that could not be read. An empty state would claim that there is none. */
export function SectionFailure({ text, onRetry }: { text: string; onRetry: () => void }) {
  const { t } = useT('runtimes')
  return (
    <div role="alert">
      <ObjectSectionEmpty
        icon={TriangleAlert}
        description={text}
        action={
          <Button variant="outline" size="sm" onClick={onRetry}>
            {t(($) => $.usage.retry)}
          </Button>
        }
      />
    </div>
  )
}
