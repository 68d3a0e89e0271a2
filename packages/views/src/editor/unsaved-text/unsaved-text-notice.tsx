import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { TriangleAlert } from 'lucide-react'
import { KeptText, LeftTexts } from './kept-text.tsx'
import type { EditedTextState } from './use-text-saves.ts'

interface UnsavedTextNoticeProps {
  edited: EditedTextState
  /** The saved text, if the page's editor shows the unsaved one instead. */
  savedText?: string
  /** Called after the person has discarded their text. */
  onTakeTheirs?: () => void
}

/** Says that a text couldn't be saved, with buttons to save it anyway or to discard it. Also offers texts of closed windows. */
export function UnsavedTextNotice({ edited, savedText, onTakeTheirs }: UnsavedTextNoticeProps) {
  const { t } = useT('issues')
  const { saves, problem, unsaved, left, discardLeft } = edited
  const isConflict = problem === 'conflict'
  return (
    <>
      {problem && (
        <div
          role="status"
          className="flex flex-wrap items-center gap-x-3 gap-y-1 rounded-md bg-warning-wash py-1.5 pr-1.5 pl-3 text-label font-normal"
        >
          <TriangleAlert size={14} aria-hidden className="flex-none text-warning" />
          <span className="min-w-40 flex-1">
            {isConflict ? t(($) => $.detail.text_conflict) : t(($) => $.detail.text_not_saved)}
            {savedText === undefined && unsaved && (
              <span className="line-clamp-3 font-medium wrap-anywhere select-text">{unsaved.slice(0, 1000)}</span>
            )}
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
      )}
      {isConflict && savedText !== undefined && (
        <KeptText defaultOpen label={t(($) => $.revision.server_version)} text={{ title: '', content: savedText }} />
      )}
      <LeftTexts left={left} onDiscard={discardLeft} />
    </>
  )
}
