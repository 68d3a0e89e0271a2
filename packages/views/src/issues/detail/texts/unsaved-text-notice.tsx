import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { TriangleAlert } from 'lucide-react'
import type { TextProblem, TextSaves } from './text-saves.ts'

interface UnsavedTextNoticeProps {
  saves: TextSaves
  problem: TextProblem | null
  /** The unsaved text, if the page doesn't show it elsewhere. */
  text?: string | null
  /** Called after the person has discarded their text. */
  onTakeTheirs?: () => void
}

/** Says that a text couldn't be saved, with buttons to save it anyway or to discard it. */
export function UnsavedTextNotice({ saves, problem, text, onTakeTheirs }: UnsavedTextNoticeProps) {
  const { t } = useT('issues')
  if (!problem) return null
  const isConflict = problem === 'conflict'
  return (
    <div
      role="status"
      className="flex flex-wrap items-center gap-x-3 gap-y-1 rounded-md bg-warning-wash py-1.5 pr-1.5 pl-3 text-label font-normal"
    >
      <TriangleAlert size={14} aria-hidden className="flex-none text-warning" />
      <span className="min-w-40 flex-1">
        {isConflict ? t(($) => $.detail.text_conflict) : t(($) => $.detail.text_not_saved)}
        {text && <span className="line-clamp-3 font-medium wrap-anywhere select-text">{text.slice(0, 1000)}</span>}
      </span>
      <span className="flex items-center gap-1">
        <Button
          variant="ghost"
          size="sm"
          onClick={() => {
            saves.takeTheirs()
            onTakeTheirs?.()
          }}
        >
          {t(($) => $.revision.use_server)}
        </Button>
        <Button variant="outline" size="sm" onClick={() => (isConflict ? saves.keepMine() : saves.retry())}>
          {isConflict ? t(($) => $.revision.keep_local) : t(($) => $.detail.load_retry)}
        </Button>
      </span>
    </div>
  )
}
