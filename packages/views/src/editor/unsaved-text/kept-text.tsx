import type { LeftText } from '@quorvel/core/drafts/unsaved-text-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '@quorvel/ui/components/collapsible.tsx'
import { Textarea } from '@quorvel/ui/components/textarea.tsx'
import { textInUse } from '@quorvel/ui/lib/focus-origin.ts'
import { ChevronRight } from 'lucide-react'
import type { ReactNode } from 'react'

interface KeptTextProps {
  label: string
  text: { title: string; content: string }
  defaultOpen?: boolean
  actions?: ReactNode
  /** If missing, the text is read-only. */
  onChange?: (text: string) => void
}

/** Focuses the field if the page in which somebody was typing has disappeared. The next letters would act as shortcuts otherwise. */
const followVanishedText = (field: HTMLTextAreaElement | null) => {
  if (!field || textInUse()?.element.isConnected !== false) return
  field.focus()
  field.setSelectionRange(field.value.length, field.value.length)
}

/** Shows a text that could not be saved, for example because its issue was deleted, so that the person can copy it. */
export const KeptText = ({ label, text: { title, content }, defaultOpen, actions, onChange }: KeptTextProps) => (
  <Collapsible defaultOpen={defaultOpen} className="w-full rounded-lg border border-border text-left">
    <div className="flex items-center gap-2 py-1 pr-1 pl-2">
      <CollapsibleTrigger className="group flex min-h-7 min-w-0 flex-1 items-center gap-1.5 text-label text-muted-foreground hover:text-foreground">
        <ChevronRight
          size={14}
          aria-hidden
          className="flex-none transition-transform group-data-panel-open:rotate-90"
        />
        <span className="truncate">{label}</span>
      </CollapsibleTrigger>
      {actions}
    </div>
    <CollapsibleContent>
      <div className="px-2 pb-2">
        <Textarea
          ref={followVanishedText}
          readOnly={!onChange}
          aria-label={label}
          value={[title, content].filter(Boolean).join('\n\n')}
          onChange={({ target }) => onChange?.(target.value)}
          className="max-h-80 overflow-y-auto"
        />
      </div>
    </CollapsibleContent>
  </Collapsible>
)

/** `KeptText` with a button that discards it. */
export function DiscardableText({
  onDiscard,
  ...props
}: Pick<KeptTextProps, 'text' | 'defaultOpen' | 'onChange'> & { onDiscard: () => void }) {
  const { t } = useT('docs')
  return (
    <KeptText
      {...props}
      label={t(($) => $.editor.kept_text)}
      actions={
        <Button variant="ghost" size="sm" onClick={onDiscard}>
          {t(($) => $.editor.discard_kept_text)}
        </Button>
      }
    />
  )
}

interface TextsOfDeletedProps {
  texts: readonly { label: string; text: string }[]
  discardLabel: string
  onDiscard: () => void
}

/** The unsaved texts of a record that somebody has deleted. They can be copied, and discarded together. */
export const TextsOfDeleted = ({ texts, discardLabel, onDiscard }: TextsOfDeletedProps) =>
  texts.length > 0 && (
    <div className="mt-4 flex w-full max-w-150 flex-col items-center gap-3">
      {texts.map(({ label, text }) => (
        <KeptText key={label} defaultOpen label={label} text={{ title: '', content: text }} />
      ))}
      <Button variant="ghost" size="sm" onClick={onDiscard}>
        {discardLabel}
      </Button>
    </div>
  )

interface LeftTextsProps {
  left: readonly LeftText[]
  onDiscard: (key: string) => void
}

/** Shows the texts that couldn't be saved before their window was closed. Each has a button that discards it. */
export const LeftTexts = ({ left, onDiscard }: LeftTextsProps) =>
  left.map(({ key, text }) => (
    <DiscardableText key={key} text={{ title: '', content: text }} onDiscard={() => onDiscard(key)} />
  ))
