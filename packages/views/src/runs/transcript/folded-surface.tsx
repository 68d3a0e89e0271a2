import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useState, type ReactNode } from 'react'

/** Blocks with more lines are collapsed at first. */
export const FOLDED_LINES = 14

interface FoldedSurfaceProps {
  isLong: boolean
  /** Shown below the end of the expanded block. */
  note?: string | undefined
  children: (isFolded: boolean) => ReactNode
}

/** Block in the details of a step. A long one shows only its beginning until it is expanded. */
export function FoldedSurface({ isLong, note, children }: FoldedSurfaceProps) {
  const { t } = useT('agents')
  const [isAllShown, showAll] = useState(false)
  const isFolded = isLong && !isAllShown
  return (
    <div>
      <div
        className={cn(
          'relative overflow-hidden rounded-sm bg-surface-sunken font-mono text-caption',
          isFolded && 'max-h-52',
        )}
      >
        {children(isFolded)}
        {isFolded && (
          <div className="absolute inset-x-0 bottom-0 flex justify-center bg-linear-to-t from-surface-sunken from-40% to-transparent pt-10 pb-2">
            <Button variant="secondary" size="xs" className="font-sans" onClick={() => showAll(true)}>
              {t(($) => $.transcript.show_all)}
            </Button>
          </div>
        )}
      </div>
      {note && !isFolded && <p className="mt-1.5 text-caption text-muted-foreground">{note}</p>}
    </div>
  )
}
