import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { memberListOptions } from '@quorvel/core/workspace/members.ts'
import { useQuery } from '@tanstack/react-query'

interface NamesakeAddressProps {
  /** The type of the actor. Only members have an address. */
  type: string
  id: string
}

/** Tells members with the same name apart. Shows the address of such a member, and otherwise nothing. */
export function NamesakeAddress({ type, id }: NamesakeAddressProps) {
  const ws = useWorkspaceId()
  const { data: address } = useQuery({
    ...memberListOptions(type === 'member' ? ws : ''),
    select(members) {
      const member = members.find(({ user_id }) => user_id === id)
      return members.some(({ name, user_id }) => name === member?.name && user_id !== id) ? member?.email : undefined
    },
  })
  return address && <span className="min-w-0 flex-1 truncate text-caption text-muted-foreground">{address}</span>
}
