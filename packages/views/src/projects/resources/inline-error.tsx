import { TriangleAlert } from 'lucide-react'

/** An error message next to the control whose change has failed. */
export const InlineError = ({ message }: { message: string }) => (
  <div
    role="alert"
    className="flex items-start gap-2 rounded-md border border-destructive/30 bg-destructive-wash px-2.5 py-2 text-caption text-destructive"
  >
    <TriangleAlert size={14} aria-hidden className="mt-px flex-none" />
    <span className="min-w-0 wrap-anywhere">{message}</span>
  </div>
)
