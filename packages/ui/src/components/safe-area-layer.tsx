import type { ReactNode } from 'react'

/**
 * The container for centred popups: the window without its unsafe insets. The transform has no visual effect. It makes
 * this element the containing block for the popup's fixed position and percentages.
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
