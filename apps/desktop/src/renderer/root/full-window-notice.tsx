import { DragStrip } from '@quorvel/views/platform/drag-strip.tsx'
import type { ComponentProps, ReactNode } from 'react'

interface FullWindowNoticeProps extends Omit<ComponentProps<'div'>, 'title'> {
  title: ReactNode
}

/** One message in place of everything else. It needs no store and no texts: it also shows what they died of. */
export function FullWindowNotice({ title, children, ...props }: FullWindowNoticeProps) {
  return (
    <div className="flex h-dvh flex-col">
      <DragStrip />
      <div className="flex min-h-0 flex-1 flex-col items-center justify-center overflow-y-auto px-6 pb-12">
        <div
          className="flex w-full max-w-lg flex-col items-start gap-4 rounded-xl border border-surface-border bg-surface p-6 shadow-surface"
          {...props}
        >
          <h1 className="text-title">{title}</h1>
          {children}
        </div>
      </div>
    </div>
  )
}

/** What a machine said, whole, however long it is. */
export const MachineMessage = ({ children }: { children: string }) => (
  <pre className="max-h-48 w-full overflow-auto rounded-md bg-surface-sunken p-3 font-mono text-caption wrap-anywhere whitespace-pre-wrap select-text">
    {children}
  </pre>
)
