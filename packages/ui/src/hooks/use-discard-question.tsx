import { leaveFocusedField } from '@quorvel/core/lib/text-field.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { createContext, use, useCallback, useEffect, useRef, useState, type ReactNode, type Ref } from 'react'
import { DiscardQuestion } from '../components/discard-question.tsx'
import { returnToText, textInUse, type FocusOrigin } from '../lib/focus-origin.ts'
import { giveRef } from '../lib/give-ref.ts'
import { hasTypedText, isOneLineEdit, losesText, registerText } from '../lib/typed-text.ts'
import type { OpenChangeDetails } from './use-context-menu-owner.tsx'

export interface UnsavedTextProps {
  /**
   * Whether closing would lose something. By default, the popup compares its text fields with what they held at first.
   * Set it to false if what was typed is saved by itself, or is still there when the popup opens again.
   */
  isChanged?: boolean | undefined
}

interface GuardedPopup {
  report: (isChanged: boolean | undefined) => void
  attach: (element: HTMLElement) => () => void
  question: ReactNode
}
const GuardedPopupContext = createContext<GuardedPopup | undefined>(undefined)

/** The ways to close a popup by mistake. The buttons of its form close it without a question. */
const accidents = ['escape-key', 'outside-press', 'focus-out', 'close-press', 'trigger-press']

/** For the root of a dialog or popover, which asks before it discards typed text. Wrap `guard` around its content. */
export function useDiscardQuestion<Details extends OpenChangeDetails>(
  onOpenChange: ((open: boolean, details: Details) => void) | undefined,
  isChanged: boolean | undefined,
) {
  const popup = useRef<HTMLElement>(null)
  const actionsRef = useRef<{ close: () => void; unmount: () => void }>(null)
  const [pending, setPending] = useState<{ isOpen: boolean; text: FocusOrigin | undefined; proceed?: () => void }>()
  const latestIsChanged = useLatest(isChanged)
  /** What the popup's form has reported with `useIsChanged`. */
  const reported = useRef<boolean>(undefined)
  const report = useCallback((next: boolean | undefined) => void (reported.current = next), [])
  const isChangedNow = useCallback(
    () => popup.current !== null && (latestIsChanged.current ?? reported.current ?? hasTypedText(popup.current)),
    [latestIsChanged],
  )
  const attach = useCallback(
    (element: HTMLElement) => {
      popup.current = element
      const ask = (proceed: () => void) => setPending({ isOpen: true, text: textInUse(), proceed })
      const unregister = registerText({ element, isChanged: isChangedNow, ask })
      return () => {
        popup.current = null
        unregister()
      }
    },
    [isChangedNow],
  )
  const change = (open: boolean, details: Details) => {
    const cancelsEdit = details.reason === 'escape-key' && popup.current !== null && isOneLineEdit(popup.current)
    if (!open && accidents.includes(details.reason) && !cancelsEdit) {
      const text = textInUse()
      leaveFocusedField()
      if (popup.current && losesText({ element: popup.current, isChanged: isChangedNow })) {
        details.cancel()
        setPending({ isOpen: true, text })
        return
      }
    }
    onOpenChange?.(open, details)
  }
  const close = () => setPending((last) => last && { ...last, isOpen: false })
  const question = pending && (
    <DiscardQuestion
      open={pending.isOpen}
      finalFocus={() => !returnToText(pending.text)}
      onKeep={close}
      onDiscard={() => {
        close()
        actionsRef.current?.close()
        pending.proceed?.()
      }}
    />
  )
  const guard = (children: ReactNode) => (
    <GuardedPopupContext value={{ attach, question, report }}>{children}</GuardedPopupContext>
  )
  return { onOpenChange: change, actionsRef, guard }
}

/** For the popup itself. Render the question inside it, so that a press on it doesn't count as one beside the popup. */
export function useGuardedPopup(given: Ref<HTMLDivElement> | undefined) {
  const { attach, question } = use(GuardedPopupContext) ?? {}
  const ref = useCallback(
    (element: HTMLDivElement | null) => {
      if (!element) return undefined
      const release = [attach?.(element), giveRef(given, element)]
      return () => release.forEach((end) => end?.())
    },
    [attach, given],
  )
  return { ref, question }
}

/** For a form in a dialog whose changes aren't all in the text fields that it shows at the moment. */
export function useIsChanged(isChanged: boolean): void {
  const report = use(GuardedPopupContext)?.report
  useEffect(() => {
    report?.(isChanged)
    return () => report?.(undefined)
  }, [report, isChanged])
}
