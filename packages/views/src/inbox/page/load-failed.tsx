import { Button } from '@quorvel/ui/components/button.tsx'
import type { ReactNode } from 'react'

interface LoadFailedProps {
  icon: ReactNode
  message: string
  retryLabel: string
  retrying: boolean
  onRetry: () => void
}

/** In place of a list that could not be loaded, which must never look like an empty one. */
export const LoadFailed = ({ icon, message, retryLabel, retrying, onRetry }: LoadFailedProps) => (
  <div
    role="alert"
    className="flex flex-col items-center gap-3 px-6 py-16 text-center text-body text-muted-foreground [&>svg]:size-6"
  >
    {icon}
    <p>{message}</p>
    <Button size="sm" variant="outline" disabled={retrying} onClick={onRetry}>
      {retryLabel}
    </Button>
  </div>
)
