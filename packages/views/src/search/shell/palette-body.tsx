import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react'
import type { ClickIntent } from '../../navigation/click-intent.ts'
import { useIntentNavigate } from '../../navigation/use-intent-navigate.ts'
import { PaletteContext, type PaletteOperations } from './palette-context.ts'
import { PaletteFrame } from './palette-frame.tsx'
import type { HostDialog, StackEntry } from './palette-types.ts'

interface PaletteBodyProps {
  /** False while the dialog closes. */
  active: boolean
  /** The page on which the palette is to open. */
  launchPage: StackEntry | null
  onLaunched: () => void
  close: () => void
  openHostDialog: (dialog: HostDialog) => void
}

/** Everything inside the palette's dialog. Each opening gets a new one, and so starts at the root. */
export function PaletteBody({ active, launchPage, onLaunched, close, openHostDialog }: PaletteBodyProps) {
  const [stack, setStack] = useState<readonly StackEntry[]>(launchPage ? [launchPage] : [])
  const [pageQuery, setPageQuery] = useState('')
  /** How the row is opened that is chosen next. */
  const intent = useRef<ClickIntent>('push')
  const go = useIntentNavigate()

  const launch = useEffectEvent((entry: StackEntry) => {
    onLaunched()
    if (stack.length === 1 && stack[0] === entry) return
    setStack([entry])
    setPageQuery('')
  })
  useEffect(() => {
    if (launchPage) launch(launchPage)
  }, [launchPage])

  const latest = useLatest({ close, openHostDialog, go })
  const operations = useMemo<PaletteOperations>(
    () => ({
      close: () => latest.current.close(),
      push(entry) {
        setStack((entries) => [...entries, entry])
        setPageQuery('')
      },
      navigate(path, prepare) {
        latest.current.close()
        const taken = intent.current
        intent.current = 'push'
        if (taken === 'push') prepare?.()
        latest.current.go(path, taken)
      },
      openHostDialog(dialog) {
        latest.current.close()
        latest.current.openHostDialog(dialog)
      },
    }),
    [latest],
  )

  useEffect(() => {
    if (!active) return undefined
    const onKeyDown = (event: KeyboardEvent) => {
      // An Escape that cancels a word being composed must not take the whole query with it.
      if (event.key !== 'Escape' || isImeComposing(event)) return
      event.preventDefault()
      event.stopPropagation()
      latest.current.close()
    }
    // Ahead of everybody in the document: pages behind the palette listen at the document too.
    window.addEventListener('keydown', onKeyDown, true)
    return () => window.removeEventListener('keydown', onKeyDown, true)
  }, [active, latest])

  return (
    <PaletteContext value={operations}>
      <PaletteFrame
        active={active}
        stack={stack}
        setStack={setStack}
        pageQuery={pageQuery}
        setPageQuery={setPageQuery}
        recordIntent={(next) => {
          intent.current = next
        }}
      />
    </PaletteContext>
  )
}
