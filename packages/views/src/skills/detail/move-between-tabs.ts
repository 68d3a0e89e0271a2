import type { KeyboardEvent } from 'react'

const steps: Partial<Record<string, number>> = { ArrowUp: -1, ArrowLeft: -1, ArrowDown: 1, ArrowRight: 1 }

/** Arrow keys for a list of tabs that stands between other controls. */
export function moveBetweenTabs(event: KeyboardEvent<HTMLElement>): void {
  const { key, target, currentTarget } = event
  const step = steps[key]
  if (step === undefined || !(target instanceof HTMLElement) || target.role !== 'tab') return
  const tabs = [...currentTarget.querySelectorAll<HTMLElement>('[role=tab]')]
  const next = tabs[tabs.indexOf(target) + step]
  if (!next) return
  event.preventDefault()
  next.focus()
}
