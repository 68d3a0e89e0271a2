import { DialogFooter } from '@quorvel/ui/components/dialog.tsx'
import { useScrollFade } from '@quorvel/ui/hooks/use-scroll-fade.ts'
import { useRef, type ReactNode } from 'react'

interface ImportPhaseProps {
  /** The text beside the buttons. */
  status: ReactNode
  buttons: ReactNode
  children: ReactNode
}

/** The layout of one phase of an import: a body that scrolls, and a footer. */
export function ImportPhase({ status, buttons, children }: ImportPhaseProps) {
  const area = useRef<HTMLDivElement>(null)
  const fade = useScrollFade(area)
  return (
    <>
      <div ref={area} style={fade} className="-mx-2 min-h-0 flex-1 overflow-y-auto px-2 py-0.5">
        <div className="flex flex-col gap-3 duration-(--duration-fast) ease-out animate-in fade-in motion-reduce:animate-none">
          {children}
        </div>
      </div>
      <DialogFooter className="sm:items-center">
        <p className="mr-auto min-w-0 text-label font-normal text-pretty text-muted-foreground">{status}</p>
        {buttons}
      </DialogFooter>
    </>
  )
}
