import { cn } from '@quorvel/core/lib/cn.ts'
import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'

interface ObjectIdentityProps {
  /** An avatar or an `ObjectIconMark`, 48 px wide and high. */
  media: ReactNode
  title: ReactNode
  /** One line that says what the object is or does. */
  description?: ReactNode
  /** Replaces the description with a field, for users who may edit it. */
  descriptionField?: ReactNode
  /** Wraps a long name and description instead of cutting them off. */
  isInFull?: boolean
  /** Content after the name, such as badges. */
  trailing?: ReactNode
}

export const ObjectIdentity = ({
  media,
  title,
  description,
  descriptionField,
  isInFull = false,
  trailing,
}: ObjectIdentityProps) => (
  <div className="flex min-h-12 items-center gap-4">
    <div className="flex-none self-start">{media}</div>
    <div className="min-w-0 flex-1">
      <div className="flex min-w-0 items-center gap-2">
        <h1 className={cn('text-title', isInFull ? 'wrap-anywhere' : 'truncate')}>{title}</h1>
        {trailing && <div className="flex flex-none items-center gap-1.5">{trailing}</div>}
      </div>
      {descriptionField}
      {description && !descriptionField && (
        <p className={cn('mt-0.5 wrap-anywhere text-muted-foreground', !isInFull && 'line-clamp-2')}>{description}</p>
      )}
    </div>
  </div>
)

/** Icon in place of an avatar, for objects that have none. */
export const ObjectIconMark = ({ icon: Icon, className }: { icon: LucideIcon; className?: string }) => (
  <div
    aria-hidden
    className={cn(
      'grid size-12 flex-none place-items-center rounded-lg border border-surface-border bg-muted text-muted-foreground',
      className,
    )}
  >
    <Icon size={20} />
  </div>
)
