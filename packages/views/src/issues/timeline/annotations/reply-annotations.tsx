import { useCommentDraftStore } from '@quorvel/core/drafts/comment-draft-store.ts'
import type { ReplyAnnotation } from '@quorvel/core/drafts/reply-annotations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { OVERLAY_OWNER } from '@quorvel/ui/lib/context-menu-origin.ts'
import { MessageSquareQuote, X } from 'lucide-react'
import { useState } from 'react'

/** Opens one of the draft's annotations next to its passage. Tells whether the passage was found. */
export type EditAnnotation = (id: string) => boolean | Promise<boolean>

interface ReplyAnnotationsProps {
  draftKey: string
  annotations: readonly ReplyAnnotation[]
  disabled: boolean
  onEditAnnotation?: EditAnnotation | undefined
}

const OPEN_AFTER_MS = 150
const CLOSE_AFTER_MS = 200

/** The list of annotations that will be sent with a reply. */
export function ReplyAnnotations({ draftKey, annotations, disabled, onEditAnnotation }: ReplyAnnotationsProps) {
  const { t } = useT('issues')
  const [isOpen, setOpen] = useState(false)
  const [failedId, setFailedId] = useState<string>()
  const title = t(($) => $.reply.annotations.count, { count: annotations.length })
  const edit = async (id: string) => {
    const isFound = (await onEditAnnotation?.(id)) ?? false
    setFailedId(isFound ? undefined : id)
    if (isFound) setOpen(false)
  }
  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <PopoverTrigger
        openOnHover
        delay={OPEN_AFTER_MS}
        closeDelay={CLOSE_AFTER_MS}
        render={
          <Button variant="outline" size="xs" className="self-start">
            <MessageSquareQuote size={14} />
            {title}
          </Button>
        }
      />
      <PopoverContent
        side="top"
        align="start"
        initialFocus={false}
        className="w-96 gap-1 p-2"
        onClick={(event) => event.stopPropagation()}
        {...{ [OVERLAY_OWNER]: draftKey }}
      >
        <ol className="flex flex-col gap-1 overflow-y-auto">
          {annotations.map(({ id, quote, note }, at) => {
            const number = at + 1
            return (
              <li key={id} className="flex items-start gap-2">
                <span className="mt-1.5 w-4 flex-none text-right text-caption text-muted-foreground tabular-nums">
                  {number}
                </span>
                <div className="min-w-0 flex-1">
                  <button
                    type="button"
                    aria-label={t(($) => $.reply.annotations.edit, { number })}
                    disabled={disabled}
                    onClick={() => void edit(id)}
                    className="flex w-full flex-col gap-1 rounded-button-sm p-1.5 text-left text-label font-normal hover:bg-accent disabled:opacity-50"
                  >
                    <blockquote className="max-h-24 overflow-y-auto border-l-2 border-brand/40 pl-2 whitespace-pre-wrap text-muted-foreground wrap-anywhere">
                      {quote}
                    </blockquote>
                    {note && <span className="whitespace-pre-wrap wrap-anywhere">{note}</span>}
                  </button>
                  {failedId === id && (
                    <p role="status" className="px-1.5 text-caption text-warning">
                      {t(($) => $.reply.annotations.source_changed)}
                    </p>
                  )}
                </div>
                <IconButton
                  size="icon-xs"
                  label={t(($) => $.reply.annotations.remove, { number })}
                  disabled={disabled}
                  onClick={() => useCommentDraftStore.getState().removeAnnotation(draftKey, id)}
                >
                  <X size={14} />
                </IconButton>
              </li>
            )
          })}
        </ol>
      </PopoverContent>
    </Popover>
  )
}
