import { QuorvelIcon } from '@quorvel/ui/components/quorvel-icon.tsx'

/** The window is on its way to its first screen. */
export const WindowLoading = () => (
  <div className="grid h-dvh place-items-center">
    <QuorvelIcon mode="think" size={40} />
  </div>
)
