import { useIsNavigating } from '../../navigation/navigation-context.tsx'
import { usePresence } from '../../popups/use-presence.ts'
import './navigation-progress.css'

/** An animated bar at the top of the page while the next page loads. */
export function NavigationProgress() {
  const isNavigating = useIsNavigating()
  // The animation continues until the bar has faded out, so that it doesn't restart if another navigation follows
  // immediately.
  const { ref, presence } = usePresence<HTMLDivElement>(isNavigating)
  return (
    <div
      ref={ref}
      aria-hidden
      data-visible={isNavigating}
      className="pointer-events-none absolute inset-x-0 top-0 z-20 h-0.5 overflow-hidden opacity-0 transition-opacity duration-200 data-[visible=true]:opacity-100"
    >
      {presence && (
        <div className="animate-nav-progress-sweep h-full w-1/3 bg-brand shadow-[0_0_8px_color-mix(in_srgb,var(--brand)_60%,transparent),0_0_2px_color-mix(in_srgb,var(--brand)_80%,transparent)]" />
      )}
    </div>
  )
}
