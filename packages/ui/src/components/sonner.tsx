import { useT } from '@quorvel/core/lib/use-t.ts'
import { CircleCheck, Info, OctagonX, TriangleAlert } from 'lucide-react'
import { useLayoutEffect, useState } from 'react'
import { Toaster as Host, type ToasterProps, useSonner } from 'sonner'
import { useColourMode } from '../colour-mode.tsx'
import { Spinner } from './spinner.tsx'

const sides = ['top', 'right', 'bottom', 'left'] as const
const offsetFromEdges = (gap: string) =>
  Object.fromEntries(sides.map((side) => [side, `calc(${gap} + env(safe-area-inset-${side}, 0px))`]))
const margin = 24
const offset = offsetFromEdges(`${margin}px`)
const mobileOffset = offsetFromEdges('16px')

const icons: ToasterProps['icons'] = {
  success: <CircleCheck className="text-success" />,
  info: <Info className="text-info" />,
  warning: <TriangleAlert className="text-warning" />,
  error: <OctagonX className="text-destructive" />,
  loading: <Spinner />,
}

const gap = 8
const toastWidth = 360

/** The height of all toasts that are shown in full. A new one counts as two lines until it is rendered. */
const toastHeight = () =>
  [...document.querySelectorAll<HTMLElement>('[data-sonner-toast]:is([data-expanded=true], [data-front=true])')]
    .map(({ offsetHeight }) => offsetHeight + gap)
    .reduce((sum, height) => sum + height, 0) || 64

/** Where people type on, or try again after an error, at the bottom of the window. */
const keptFree = [
  '[data-slot=dialog-footer] button',
  'main footer :is(a, button)',
  '[data-inbox-bar]',
  '[data-qv=comment-composer]',
  '[data-qv=chat-composer]',
]
  .map((place) => `${place}:not([inert], [inert] *)`)
  .join()

/** Returns how far above the window's bottom edge a toast must be to cover none of these. */
function distanceAboveKeptFree(): number {
  let bottom = innerHeight - margin
  const height = toastHeight()
  const boxes = [...document.querySelectorAll(keptFree)]
    .map((element) => element.getBoundingClientRect())
    .filter(({ right }) => right > innerWidth - margin - toastWidth)
  for (const box of boxes.toSorted((one, other) => other.bottom - one.bottom))
    if (box.top < bottom && box.bottom > bottom - height) bottom = box.top - gap
  return innerHeight - bottom
}

/** Measures the distance for each toast, and again while toasts are shown, because the page below them can change. */
function useDistanceFromBottom(toasts: readonly unknown[]): number {
  const [distance, setDistance] = useState(margin)
  useLayoutEffect(() => {
    if (toasts.length === 0) return undefined
    const measure = () => setDistance(distanceAboveKeptFree())
    measure()
    const timer = setInterval(measure, 500)
    return () => clearInterval(timer)
  }, [toasts])
  return distance
}

/** Displays toasts. Render it once at the root of the page, and show messages with `toast` from "sonner". */
export function Toaster({ toastOptions, ...props }: ToasterProps) {
  const { t } = useT('ui')
  const { resolvedMode } = useColourMode()
  const { toasts } = useSonner()
  const distance = useDistanceFromBottom(toasts)
  return (
    <div
      role="presentation"
      data-qv="toaster"
      // Buttons in toasts don't take the focus from the text in which the person is writing.
      onMouseDown={(event) => (event.target as Element).closest('button') && event.preventDefault()}
      // Hides focus events from the library. After a click on a toast, it would move the focus back to the previous element once
      // the last toast has gone, although the person may be writing elsewhere by then.
      onFocusCapture={(event) => event.stopPropagation()}
    >
      <Host
        containerAriaLabel={t(($) => $.kit.notifications)}
        theme={resolvedMode}
        offset={distance === margin ? offset : { ...offset, bottom: distance }}
        mobileOffset={mobileOffset}
        icons={icons}
        gap={gap}
        // Later toasts never hide an error.
        expand={toasts.some(({ type }) => type === 'error')}
        toastOptions={{ ...toastOptions, classNames: { toast: 'cn-toast', ...toastOptions?.classNames } }}
        {...props}
      />
    </div>
  )
}
