import { ADDS_SEVERAL } from '@quorvel/core/lib/text-field.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import type { KeyboardEvent } from 'react'

/**
 * Returns the props of a search field above a list in which several rows can be selected. Enter selects or deselects the
 * only match. After that, or after a press on a row, the next search replaces this one.
 */
export const checklistSearch = <Row>(matches: readonly Row[], toggle: (row: Row) => void) => ({
  ...ADDS_SEVERAL,
  onKeyDown(event: KeyboardEvent<HTMLInputElement>) {
    if (event.key !== 'Enter' || isImeComposing(event.nativeEvent) || !event.currentTarget.value.trim()) return
    event.preventDefault()
    const [match] = matches
    if (match === undefined || matches.length > 1) return
    toggle(match)
    event.currentTarget.select()
  },
})
