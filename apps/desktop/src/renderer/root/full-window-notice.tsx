import { DragStrip } from '@quorvel/views/platform/drag-strip.tsx'
import type { ComponentProps, ReactNode } from 'react'

interface FullWindowNoticeProps extends Omit<ComponentProps<'div'>, 'title'> {
  title: ReactNode
}

/** A message that fills the window. It must not use stores or loaded texts, because they may be what failed. */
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

/** A technical error message, shown in full. */
export const MachineMessage = ({ children }: { children: string }) => (
  <pre className="max-h-48 w-full overflow-auto rounded-md bg-surface-sunken p-3 font-mono text-caption wrap-anywhere whitespace-pre-wrap select-text">
    {children}
  </pre>
)
