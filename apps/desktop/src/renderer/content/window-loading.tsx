import { QuorvelIcon } from '@quorvel/ui/components/quorvel-icon.tsx'

/** Shown until the window knows which page to show. */
export const WindowLoading = () => (
  <div className="grid h-dvh place-items-center">
    <QuorvelIcon mode="think" size={40} />
  </div>
)
