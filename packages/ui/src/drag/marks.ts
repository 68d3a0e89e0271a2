/**
 * Draggable things and the places that take them in are marked by attributes: one listener on the area around them does the work, so
 * thousands of cards carry neither a listener nor a hook.
 */
export type DragMarks = Readonly<Record<`data-${string}`, string | undefined>>

interface DragItemOptions {
  /** Things of one kind land on each other and in the zones of that kind alone: cards on cards, lanes on lanes. */
  kind?: string
  /** In a sorted list items are no targets, and the zone around them is. */
  isTarget?: boolean
  /** Neither dragged nor a target. */
  isDisabled?: boolean
}

/** For the element that is dragged. It stays in place meanwhile, with the attribute `data-dragged` to be drawn faint by. */
export const dragItem = (
  id: string,
  { kind = 'card', isTarget = true, isDisabled = false }: DragItemOptions = {},
): DragMarks => ({
  'data-drag-item': id,
  'data-drag-kind': kind,
  'data-drag-target': isTarget && !isDisabled ? '' : undefined,
  'data-drag-disabled': isDisabled ? '' : undefined,
})

/** For the part of an item by which it is dragged, where that is not the whole. */
export const dragHandle: DragMarks = { 'data-drag-handle': '' }

/** For controls inside an item: a press there never drags. */
export const noDrag: DragMarks = { 'data-no-drag': '' }

/** For the element that takes items in: a column, a section, a cell. */
export const dropZone = (id: string, { kind = 'card' }: Pick<DragItemOptions, 'kind'> = {}): DragMarks => ({
  'data-drop-zone': id,
  'data-drop-kind': kind,
})

const CONTROLS = '[data-no-drag], input, textarea, select, [contenteditable=true]'

/** The item that a press at this element would drag. Popups of an item stand elsewhere in the page, and drag nothing. */
export function pressedItem(area: Element, pressed: EventTarget): HTMLElement | null {
  if (!(pressed instanceof Element) || !area.contains(pressed)) return null
  const item = pressed.closest<HTMLElement>('[data-drag-item]')
  if (!item || !area.contains(item) || item.hasAttribute('data-drag-disabled')) return null
  const control = pressed.closest(CONTROLS)
  if (control && item.contains(control)) return null
  const handle = item.querySelector('[data-drag-handle]')
  return handle && !handle.contains(pressed) ? null : item
}

/** One dragged thing's surroundings, as the page has them at the moment. */
export function surroundings(area: Element, kind: string) {
  const [ofKind, zones] = [`[data-drag-kind=${CSS.escape(kind)}]`, `[data-drop-kind=${CSS.escape(kind)}]`]
  const find = (id: string) => area.querySelector<HTMLElement>(`[data-drag-item="${CSS.escape(id)}"]${ofKind}`)
  const zoneOf = (item: Element | null) => item?.closest<HTMLElement>(zones) ?? null
  return {
    find,
    zoneOf,
    zones: () => [...area.querySelectorAll<HTMLElement>(zones)],
    /** By its own name, or by that of an item in it. */
    zoneNamed: (id: string | null) =>
      id === null
        ? null
        : (area.querySelector<HTMLElement>(`[data-drop-zone="${CSS.escape(id)}"]${zones}`) ?? zoneOf(find(id))),
    /** The first that is one of these elements. */
    zoneAmong: (elements: readonly Element[]) =>
      elements.find((each): each is HTMLElement => each.matches(zones) && area.contains(each)),
    /** From top to bottom. */
    targetsIn: (zone: Element) => [...zone.querySelectorAll<HTMLElement>(`${ofKind}[data-drag-target]`)],
  }
}

export type Surroundings = ReturnType<typeof surroundings>

export interface Point {
  x: number
  y: number
}

export const itemId = (item: Element) => item.getAttribute('data-drag-item')!
export const zoneId = (zone: Element) => zone.getAttribute('data-drop-zone')!
