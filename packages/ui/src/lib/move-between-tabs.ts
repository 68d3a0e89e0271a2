import type { KeyboardEvent } from 'react'

const steps: Partial<Record<string, 1 | -1>> = { ArrowUp: -1, ArrowLeft: -1, ArrowDown: 1, ArrowRight: 1 }

/**
 * The arrow keys of a tab list whose tabs are plain buttons. They move the focus only: what a tab shows may be slow, or ask before it is left.
 * Other controls may stand between the tabs.
 */
export function moveBetweenTabs(event: KeyboardEvent<HTMLElement>): void {
  const { key, target, currentTarget } = event
  const step = steps[key]
  if (!step || !(target instanceof HTMLElement) || target.role !== 'tab') return
  event.preventDefault()
  const tabs = [...currentTarget.querySelectorAll<HTMLElement>('[role=tab]')]
  tabs[(tabs.indexOf(target) + step + tabs.length) % tabs.length]?.focus()
}
