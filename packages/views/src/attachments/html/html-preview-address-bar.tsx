import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { KEEPS_TEXT } from '@quorvel/ui/lib/typed-text.ts'
import { useRef, useState, type CSSProperties, type KeyboardEvent } from 'react'
import { normalizeHtmlPreviewAddress } from './html-preview-address.ts'

interface HtmlPreviewAddressProps {
  filename: string
  address: string
  onNavigate: (address: string) => void
  className?: string
  style?: CSSProperties
}

/** Shows the name of an HTML file, followed by the current address within it, which the user can edit. */
export function HtmlPreviewAddress({ filename, address, onNavigate, className, style }: HtmlPreviewAddressProps) {
  const { t } = useT('editor')
  const field = useRef<HTMLInputElement>(null)
  /** The text that the user is typing. Undefined while the field shows the document's address. */
  const [draft, setDraft] = useState<string>()
  const value = draft ?? address
  const hint = t(($) => $.attachment.address_hint)

  const onKeyDown = (event: KeyboardEvent) => {
    if (isImeComposing(event.nativeEvent)) return
    if (event.key === 'Enter') {
      event.preventDefault()
      onNavigate(normalizeHtmlPreviewAddress(value, filename))
      setDraft(undefined)
    } else if (event.key === 'Escape') {
      // The first Escape only discards the edit. It must not reach the viewer, which would close.
      if (draft !== undefined && draft !== address) event.stopPropagation()
      setDraft(undefined)
    }
  }
  return (
    // A click anywhere in this box focuses the field. Keyboards and screen readers use the field directly.
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions
    <div
      className={cn('group/address flex min-w-0 cursor-text items-center', className)}
      style={style}
      onMouseDown={(event) => {
        if (event.target === field.current) return
        event.preventDefault()
        field.current?.focus()
      }}
    >
      <span className="truncate">{filename}</span>
      <span
        className={cn(
          'relative max-w-[70%] flex-none overflow-hidden whitespace-pre text-muted-foreground',
          value === '' && 'w-0 group-focus-within/address:w-auto group-hover/address:w-auto',
        )}
      >
        {/* This invisible text gives the field the width of its content. */}
        <span aria-hidden className="invisible px-px">
          {value || hint}
        </span>
        <input
          ref={field}
          {...KEEPS_TEXT}
          value={value}
          onChange={(event) => setDraft(event.target.value)}
          onFocus={(event) => event.target.select()}
          onBlur={() => setDraft(undefined)}
          onKeyDown={onKeyDown}
          aria-label={t(($) => $.attachment.address)}
          placeholder={hint}
          spellCheck={false}
          autoComplete="off"
          autoCapitalize="off"
          autoCorrect="off"
          enterKeyHint="go"
          className="absolute inset-0 w-full bg-transparent px-px outline-none placeholder:text-faint-foreground focus:text-foreground"
        />
      </span>
    </div>
  )
}
