import { lazyComponent, type LazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import { useLayoutEffect, type ComponentType } from 'react'
import { typeAhead } from './type-ahead.ts'

function LoadingDialog({ open = true }: { open?: boolean }): null {
  useLayoutEffect(() => {
    if (!open) return undefined
    const endTypeAhead = typeAhead()
    // The dialog focuses its first field as soon as it is rendered. It can also decide not to open.
    return () => void setTimeout(endTypeAhead, 300)
  }, [open])
  return null
}

/**
 * A dialog whose code loads on first use. What is typed until then goes to its first field, not to the page behind it.
 * Render it only when the dialog is needed, or pass `open`.
 */
export const lazyDialog = <Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
): LazyComponent<Props> => lazyComponent<Props>(load, LoadingDialog as ComponentType<Props>)
