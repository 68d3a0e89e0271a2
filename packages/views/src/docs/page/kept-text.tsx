import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '@quorvel/ui/components/collapsible.tsx'
import { Textarea } from '@quorvel/ui/components/textarea.tsx'
import { ChevronRight } from 'lucide-react'
import type { ReactNode } from 'react'

interface KeptTextProps {
  label: string
  text: { title: string; content: string }
  defaultOpen?: boolean
  actions?: ReactNode
}

/** Unsaved text that can only be read and copied. */
export const KeptText = ({ label, text: { title, content }, defaultOpen, actions }: KeptTextProps) => (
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
          readOnly
          aria-label={label}
          value={[title, content].filter(Boolean).join('\n\n')}
          className="max-h-80 overflow-y-auto"
        />
      </div>
    </CollapsibleContent>
  </Collapsible>
)
