import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import type { KeyboardEvent } from 'react'

/**
 * Returns the `onKeyDown` of a search field above a list with checkboxes: Enter selects or deselects the only match, and
 * the next search replaces this one.
 */
export const chooseOnlyMatch =
  <Row>(matches: readonly Row[], toggle: (row: Row) => void) =>
  (event: KeyboardEvent<HTMLInputElement>): void => {
    if (event.key !== 'Enter' || isImeComposing(event.nativeEvent) || !event.currentTarget.value.trim()) return
    event.preventDefault()
    const [match] = matches
    if (match === undefined || matches.length > 1) return
    toggle(match)
    event.currentTarget.select()
  }
