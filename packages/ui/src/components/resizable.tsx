import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useCallback, useState, type Ref } from 'react'
import { Group, Panel, Separator, type GroupProps, type PanelProps, type SeparatorProps } from 'react-resizable-panels'
import { useResizingMark } from '../hooks/use-resizing-mark.ts'
import { giveRef } from '../lib/give-ref.ts'

/** Resizable panels in a row, or in a column with `orientation="vertical"`. */
export const ResizablePanelGroup = ({ className, ...props }: GroupProps) => (
  <Group
    data-slot="resizable-panel-group"
    disableCursor
    className={cn(props.orientation === 'vertical' && 'flex-col', className)}
    {...props}
  />
)

export const ResizablePanel = (props: PanelProps) => <Panel data-slot="resizable-panel" {...props} />

export interface ResizableHandleProps extends SeparatorProps {
  /** Shows a visible handle. */
  withHandle?: boolean
  elementRef?: Ref<HTMLDivElement>
}

const line = cn(
  'relative w-0 flex-none cursor-col-resize outline-none',
  'after:absolute after:inset-y-0 after:left-1/2 after:w-px after:-translate-x-1/2 after:transition-colors',
  'before:absolute before:inset-y-0 before:left-1/2 before:z-10 before:w-2 before:-translate-x-1/2',
  'hover:after:bg-foreground/20 focus-visible:after:w-0.5 focus-visible:after:bg-ring',
  'data-[separator=active]:after:bg-foreground/20',
)
const horizontalClass = cn(
  'aria-[orientation=horizontal]:h-0 aria-[orientation=horizontal]:w-full aria-[orientation=horizontal]:cursor-row-resize',
  'aria-[orientation=horizontal]:after:inset-x-0 aria-[orientation=horizontal]:after:inset-y-auto',
  'aria-[orientation=horizontal]:after:top-1/2 aria-[orientation=horizontal]:after:h-px aria-[orientation=horizontal]:after:w-auto',
  'aria-[orientation=horizontal]:after:translate-x-0 aria-[orientation=horizontal]:after:-translate-y-1/2',
  'aria-[orientation=horizontal]:before:inset-x-0 aria-[orientation=horizontal]:before:inset-y-auto',
  'aria-[orientation=horizontal]:before:top-1/2 aria-[orientation=horizontal]:before:h-2 aria-[orientation=horizontal]:before:w-auto',
  'aria-[orientation=horizontal]:before:translate-x-0 aria-[orientation=horizontal]:before:-translate-y-1/2',
)

/** The separator between two panels. */
export function ResizableHandle({ withHandle = false, elementRef, className, ...props }: ResizableHandleProps) {
  const { t } = useT('ui')
  const [separator, setSeparator] = useState<HTMLDivElement | null>(null)
  useResizingMark(separator)
  const attach = useCallback(
    (element: HTMLDivElement | null) => {
      setSeparator(element)
      const release = giveRef(elementRef, element)
      return () => {
        setSeparator(null)
        release()
      }
    },
    [elementRef],
  )
  return (
    <Separator
      data-slot="resizable-handle"
      elementRef={attach}
      aria-label={t(($) => $.resize_panels)}
      className={cn(line, horizontalClass, className)}
      {...props}
    >
      {withHandle && (
        <span
          aria-hidden
          className="absolute top-1/2 left-1/2 z-10 h-6 w-1 -translate-1/2 rounded-full bg-border in-aria-[orientation=horizontal]:rotate-90"
        />
      )}
    </Separator>
  )
}
