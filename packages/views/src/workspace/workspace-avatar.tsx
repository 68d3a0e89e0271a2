/*
 * Shows a workspace's picture, or the first character of its name when there is no picture
 * address.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { resolvePublicFileUrl } from '@quorvel/core/workspace/public-file-url.ts'

const sizes = { sm: 'size-5 text-caption', lg: 'size-10 text-title' }
const corners = { circle: 'rounded-full', xs: 'rounded-xs', md: 'rounded-md', lg: 'rounded-lg' }

export interface WorkspaceAvatarProps {
  name: string
  avatarUrl: string | null | undefined
  size?: keyof typeof sizes
  radius?: keyof typeof corners
  /** Additional classes, which can also change the size. */
  className?: string
}

export function WorkspaceAvatar({ name, avatarUrl, size = 'sm', radius = 'circle', className }: WorkspaceAvatarProps) {
  const picture = resolvePublicFileUrl(avatarUrl)
  const look = cn('flex-none border border-surface-border', sizes[size], corners[radius])
  if (picture) return <img src={picture} alt={name} className={cn(look, 'object-cover', className)} />
  // `Array.from` splits by code points, so an emoji at the start isn't cut in half as with
  // `name[0]`. An empty name leaves the box empty. Screen readers skip the letter, so the name has
  // to stand nearby.
  return (
    <span
      aria-hidden
      className={cn(look, 'grid place-items-center bg-muted font-semibold text-muted-foreground', className)}
    >
      {Array.from(name)[0]?.toUpperCase()}
    </span>
  )
}
