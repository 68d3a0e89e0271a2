import type { FindRange } from '../../../common/use-windowed-range.ts'

/** The columns that are seen, and where more are asked for, those that are at most one screen away. */
export const nearColumns: FindRange = (scroller, beyond) => {
  const column = scroller.querySelector<HTMLElement>('[data-qv=board-column]')
  if (!column) return [0, 0]
  const pitch = column.offsetWidth + Number.parseFloat(getComputedStyle(scroller).columnGap)
  const { scrollLeft: left, clientWidth: width } = scroller
  const margin = beyond > 0 ? width : 0
  return [Math.max(0, Math.floor((left - margin) / pitch)), Math.ceil((left + width + margin) / pitch)]
}
