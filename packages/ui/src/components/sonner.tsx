import { useT } from '@quorvel/core/lib/use-t.ts'
import { CircleCheck, Info, OctagonX, TriangleAlert } from 'lucide-react'
import { Toaster as Host, type ToasterProps } from 'sonner'
import { useColourMode } from '../colour-mode.tsx'
import { Spinner } from './spinner.tsx'

const sides = ['top', 'right', 'bottom', 'left'] as const
const offsetFromEdges = (gap: string) =>
  Object.fromEntries(sides.map((side) => [side, `calc(${gap} + env(safe-area-inset-${side}, 0px))`]))
const offset = offsetFromEdges('24px')
const mobileOffset = offsetFromEdges('16px')

const icons: ToasterProps['icons'] = {
  success: <CircleCheck className="text-success" />,
  info: <Info className="text-info" />,
  warning: <TriangleAlert className="text-warning" />,
  error: <OctagonX className="text-destructive" />,
  loading: <Spinner />,
}

/** Displays toasts. Render it once at the root of the page, and show messages with `toast` from "sonner". */
export function Toaster({ toastOptions, ...props }: ToasterProps) {
  const { t } = useT('ui')
  const { resolvedMode } = useColourMode()
  return (
    <div data-qv="toaster">
      <Host
        containerAriaLabel={t(($) => $.kit.notifications)}
        theme={resolvedMode}
        offset={offset}
        mobileOffset={mobileOffset}
        icons={icons}
        gap={8}
        toastOptions={{ ...toastOptions, classNames: { toast: 'cn-toast', ...toastOptions?.classNames } }}
        {...props}
      />
    </div>
  )
}
