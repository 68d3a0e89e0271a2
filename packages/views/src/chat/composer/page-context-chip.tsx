import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Kbd } from '@quorvel/ui/components/kbd.tsx'
import { Paperclip, X } from 'lucide-react'
import type { MentionItem } from '../../editor/extensions/mention/mention-item.ts'

interface PageContextChipProps {
  page: MentionItem
  isAttached: boolean
  onToggle: () => void
}

/** A button that attaches the issue or project on the current page to the message. */
export function PageContextChip({ page, isAttached, onToggle }: PageContextChipProps) {
  const { t } = useT('chat')
  const name = page.type === 'issue' && page.description ? `${page.label} ${page.description}` : page.label
  return (
    <button
      type="button"
      aria-pressed={isAttached}
      aria-label={t(($) => $.input.attach_page, { name })}
      onClick={onToggle}
      className={cn(
        'flex h-6 max-w-full min-w-0 items-center gap-1.5 self-start rounded-button-sm border px-1.5 text-caption',
        isAttached
          ? 'border-surface-border bg-secondary text-foreground'
          : 'border-dashed border-border text-muted-foreground hover:text-foreground',
      )}
    >
      <Paperclip size={12} aria-hidden className="flex-none" />
      <span className="min-w-0 truncate">{name}</span>
      {isAttached ? <X size={12} aria-hidden className="flex-none" /> : <Kbd className="flex-none">Tab</Kbd>}
    </button>
  )
}
