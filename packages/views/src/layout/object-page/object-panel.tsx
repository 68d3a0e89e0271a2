import { cn } from '@quorvel/core/lib/cn.ts'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { ChevronRight } from 'lucide-react'
import { useId, useState, type ReactNode } from 'react'
import { PanelDisclosure } from '../panel-disclosure.tsx'

interface ObjectPanelSectionProps {
  title: string
  /** A control in the section's header. Visible only while the section is open. */
  action?: ReactNode
  defaultOpen?: boolean
  /** The content of the section, normally `ObjectProperty` rows. */
  children: ReactNode
}

/** A titled group in the properties panel of an `ObjectPage`. */
export function ObjectPanelSection({ title, action, defaultOpen = true, children }: ObjectPanelSectionProps) {
  const contentId = useId()
  const [isOpen, setOpen] = useState(defaultOpen)
  return (
    <section className="px-3 [&+&]:mt-3">
      <div className="flex h-7 items-center gap-1">
        <h2 className="min-w-0 flex-1">
          <button
            type="button"
            aria-expanded={isOpen}
            aria-controls={isOpen ? contentId : undefined}
            onClick={() => setOpen(!isOpen)}
            className={cn(
              'flex h-7 w-full items-center gap-1 rounded-button-sm px-2 text-caption font-medium hover:text-foreground',
              isOpen ? 'text-muted-foreground' : 'text-faint-foreground',
            )}
          >
            <span className="truncate">{title}</span>
            <ChevronRight
              size={12}
              aria-hidden
              className={cn('flex-none transition-[rotate] motion-reduce:transition-none', isOpen && 'rotate-90')}
            />
          </button>
        </h2>
        {isOpen && action && <div className="flex flex-none items-center">{action}</div>}
      </div>
      <PanelDisclosure id={contentId} open={isOpen}>
        <div className="flex flex-col px-2">{children}</div>
      </PanelDisclosure>
    </section>
  )
}

interface ObjectPropertyProps {
  label: string
  /** The value, which may be a picker. */
  children: ReactNode
}

export const ObjectProperty = ({ label, children }: ObjectPropertyProps) => (
  <div
    role="group"
    aria-label={label}
    className="-mx-2 flex min-h-8 items-start gap-3 rounded-sm px-2 text-label font-normal hover:bg-surface-hover"
  >
    <TruncatedTooltip content={label} focusable>
      <div className="h-8 w-20 flex-none truncate leading-8 text-muted-foreground">{label}</div>
    </TruncatedTooltip>
    {/* The clip margin leaves space for the focus rings of fields. It is a plain length, because browsers ignore `calc()` there. */}
    <div className="flex min-h-8 min-w-0 flex-1 flex-wrap items-center gap-1.5 overflow-clip [overflow-clip-margin:10px]">
      {children}
    </div>
  </div>
)
