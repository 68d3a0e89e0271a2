import { useLayoutEffect, useState, type ComponentType } from 'react'
import { DIALOG, HeldKeys } from './held-keys.ts'
import { lazyComponent, type LazyComponent } from './lazy-component.tsx'

function HoldsKeys({ open = true }: { open?: boolean }): null {
  const [keys] = useState(() => new HeldKeys(DIALOG))
  useLayoutEffect(() => {
    if (open) keys.hold()
    else keys.drop()
  }, [keys, open])
  useLayoutEffect(() => () => keys.release(), [keys])
  return null
}

/**
 * A dialog whose code loads on first use. Keys that are pressed until then go to its first field, not to the page
 * behind it. Render it only when the dialog is needed, or pass `open`.
 */
export const lazyDialog = <Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
): LazyComponent<Props> => lazyComponent<Props>(load, HoldsKeys as ComponentType<Props>)
