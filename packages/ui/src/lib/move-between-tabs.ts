import type { KeyboardEvent } from 'react'

const steps: Partial<Record<string, 1 | -1>> = { ArrowUp: -1, ArrowLeft: -1, ArrowDown: 1, ArrowRight: 1 }

/**
 * Handles arrow keys in a tab list of ordinary buttons. Only moves the focus without selecting a tab, because that
 * could be slow or need a confirmation. Other controls between the tabs are skipped.
 */
export function moveBetweenTabs(event: KeyboardEvent<HTMLElement>): void {
  const { key, target, currentTarget } = event
  const step = steps[key]
  if (!step || !(target instanceof HTMLElement) || target.role !== 'tab') return
  event.preventDefault()
  const tabs = [...currentTarget.querySelectorAll<HTMLElement>('[role=tab]')]
  tabs[(tabs.indexOf(target) + step + tabs.length) % tabs.length]?.focus()
}
