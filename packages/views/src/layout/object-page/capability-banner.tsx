import type { DenialReason } from '@quorvel/core/agents/permissions.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { Lock } from 'lucide-react'

type CapabilityReason = DenialReason | 'allowed'

const RESOURCE_NOUN = { agent: 'agent', skill: 'skill', runtime: 'runtime' } as const

// These texts are always in English, like the messages of the permission rules.
export function getCopy(reason: CapabilityReason, noun: string, ownerName?: string): string {
  switch (reason) {
    case 'not_authenticated':
      return `Sign in to edit this ${noun}.`
    case 'not_member':
      return `Join this workspace to edit this ${noun}.`
    case 'guest_role':
      return `View only — guests can't edit this ${noun}.`
    case 'not_owner_role':
      return `View only — only the workspace owner can manage this ${noun}.`
    case 'not_admin_role':
      return `View only — only workspace owners and admins can manage this ${noun}.`
    case 'not_resource_owner':
      return `View only — only ${ownerName || `the ${noun} owner`} and workspace admins can edit this ${noun}.`
    case 'last_owner':
      return 'A workspace must keep at least one owner — promote another member first.'
    case 'private_visibility':
      return `Personal ${noun} — only ${ownerName || 'the owner'} and workspace admins can use this.`
    default:
      return ''
  }
}

interface CapabilityBannerProps {
  /** The reason that a permission check has returned. */
  reason: CapabilityReason
  resource: keyof typeof RESOURCE_NOUN
  ownerName?: string
  className?: string
}

/** Says why an object is read-only. Renders nothing if the user may edit it, so pages can always include it. */
export function CapabilityBanner({ reason, resource, ownerName, className }: CapabilityBannerProps) {
  const message = getCopy(reason, RESOURCE_NOUN[resource], ownerName)
  if (message === '') return null
  return (
    <div role="status" className={cn('flex items-start gap-2 text-label font-normal text-muted-foreground', className)}>
      <Lock size={14} aria-hidden className="mt-0.5 flex-none" />
      <span className="min-w-0 text-pretty wrap-anywhere">{message}</span>
    </div>
  )
}
