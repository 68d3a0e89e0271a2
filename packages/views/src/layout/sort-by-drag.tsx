import { RestrictToHorizontalAxis, RestrictToVerticalAxis } from '@dnd-kit/abstract/modifiers'
import { closestCenter } from '@dnd-kit/collision'
import { Accessibility, PointerActivationConstraints, PointerSensor } from '@dnd-kit/dom'
import { RestrictToElement } from '@dnd-kit/dom/modifiers'
import { DragDropProvider } from '@dnd-kit/react'
import { isSortable, useSortable, type UseSortableInput } from '@dnd-kit/react/sortable'
import { useMemo, type ComponentProps, type ReactNode, type RefObject } from 'react'
import { useDragClickGuard } from './use-drag-click-guard.ts'

/** Makes an element one of the entries. Dragged past the last one, it still lands there. */
export const useSortedEntry = (entry: UseSortableInput) => useSortable({ collisionDetector: closestCenter, ...entry })

const sensors = [
  PointerSensor.configure({
    // Below this it is a click on the link.
    activationConstraints: [new PointerActivationConstraints.Distance({ value: 5, tolerance: 100 })],
    preventActivation: ({ target }) => target instanceof Element && target.closest('[data-no-drag]') !== null,
  }),
]

type Options = ComponentProps<typeof DragDropProvider>

// It would make each entry a button of its own, beside the link inside it.
const plugins: Options['plugins'] = (defaults) => defaults.filter((plugin) => plugin !== Accessibility)

interface SortByDragProps {
  axis: 'horizontal' | 'vertical'
  /** Keeps the dragged entry inside. */
  within?: RefObject<HTMLElement | null>
  /** Positions among the entries that are shown. */
  onMove: (from: number, to: number) => void
  onDragStart?: () => void
  children: ReactNode
}

/** Entries below it (`useSortedEntry`) change places by drag. They may be links: the release that ends a drag follows none. */
export function SortByDrag({ axis, within, onMove, onDragStart, children }: SortByDragProps) {
  const guard = useDragClickGuard()
  const modifiers = useMemo(
    () => [
      axis === 'horizontal' ? RestrictToHorizontalAxis : RestrictToVerticalAxis,
      ...(within ? [RestrictToElement.configure({ element: () => within.current })] : []),
    ],
    [axis, within],
  )
  return (
    <DragDropProvider
      sensors={sensors}
      modifiers={modifiers}
      plugins={plugins}
      onDragStart={() => {
        guard.arm()
        onDragStart?.()
      }}
      onDragEnd={({ canceled, operation: { source } }) => {
        guard.release()
        if (!canceled && isSortable(source) && source.initialIndex !== source.index)
          onMove(source.initialIndex, source.index)
      }}
    >
      {children}
    </DragDropProvider>
  )
}
