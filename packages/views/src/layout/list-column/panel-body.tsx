import { use, useRef, type MouseEventHandler, type ReactNode } from 'react'
import { useScrollFade } from '@quorvel/ui/hooks/use-scroll-fade.ts'
import { PanelScrollContext, PanelScrollFadeContext } from './panel-contexts.ts'

interface PanelBodyProps {
  children: ReactNode
  onClickCapture?: MouseEventHandler<HTMLDivElement>
  onAuxClickCapture?: MouseEventHandler<HTMLDivElement>
}

/** The scroll container of a left column. */
export function PanelBody({ children, ...handlers }: PanelBodyProps) {
  const ref = useRef<HTMLDivElement>(null)
  const fade = useScrollFade(ref, 24)
  const isFaded = use(PanelScrollFadeContext)
  return (
    <div
      ref={ref}
      data-slot="panel-body"
      // Long lists find their scroll container by this attribute. It has no value, so that the scroll offset isn't
      // saved for the tab.
      data-tab-scroll-root=""
      className="min-h-0 flex-1 overflow-y-scroll overscroll-contain [overflow-anchor:none] pb-2 pl-2 [&>section:first-child]:mt-0"
      style={isFaded ? fade : undefined}
      {...handlers}
    >
      <PanelScrollContext value={ref}>{children}</PanelScrollContext>
    </div>
  )
}
