import type { ReactNode } from 'react'

/**
 * What centred popups are laid out in: the window without its unsafe edges. The transform moves nothing; it makes this layer the
 * ground that the positions and percentages of a popup inside refer to.
 */
export function SafeAreaLayer({ children }: { children?: ReactNode }) {
  return (
    <div
      data-slot="safe-area-layer"
      className="pointer-events-none fixed top-[env(safe-area-inset-top,0px)] right-[env(safe-area-inset-right,0px)] bottom-[env(safe-area-inset-bottom,0px)] left-[env(safe-area-inset-left,0px)] z-50 [transform:translate3d(0,0,0)] [&>*]:pointer-events-auto"
    >
      {children}
    </div>
  )
}
