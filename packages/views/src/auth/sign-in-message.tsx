import { CircleAlert } from 'lucide-react'
import type { ReactNode } from 'react'

/** An error message below a field. */
export const SignInError = ({ id, children }: { id?: string; children: ReactNode }) => (
  <p id={id} role="alert" className="mt-2 flex gap-1.5 text-label font-normal text-pretty text-destructive">
    <CircleAlert aria-hidden className="mt-px size-4 flex-none" strokeWidth={2.03} />
    {children}
  </p>
)
