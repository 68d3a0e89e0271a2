import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react'
import type { ClickIntent } from '../../navigation/click-intent.ts'
import { useIntentNavigate } from '../../navigation/use-intent-navigate.ts'
import { PaletteContext, type PaletteOperations } from './palette-context.ts'
import { PaletteFrame } from './palette-frame.tsx'
import type { HostDialog, StackEntry } from './palette-types.ts'

interface PaletteBodyProps {
  /** False during the closing animation. */
  active: boolean
  /** The page that the palette opens with. */
  launchPage: StackEntry | null
  onLaunched: () => void
  /** `leavesPage`: whether another page opens in the same tab. */
  close: (leavesPage?: boolean) => void
  openHostDialog: (dialog: HostDialog) => void
}

/** The content of the palette's dialog. Remounts each time the palette opens, so that it starts without a query. */
export function PaletteBody({ active, launchPage, onLaunched, close, openHostDialog }: PaletteBodyProps) {
  const [stack, setStack] = useState<readonly StackEntry[]>(launchPage ? [launchPage] : [])
  const [pageQuery, setPageQuery] = useState('')
  /** How the next selected item opens, for example in a new tab. Set by the modifier keys of the click or Enter key. */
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
        const taken = intent.current
        intent.current = 'push'
        latest.current.close(taken === 'push')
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
      // While an input method is composing text, Escape only cancels the composition.
      if (event.key !== 'Escape' || isImeComposing(event)) return
      event.preventDefault()
      event.stopPropagation()
      latest.current.close()
    }
    // Uses the capture phase to run before the document listeners of the page behind the palette.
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
