/*
 * Takes the workspace's members from the query cache, reduces them to a few names and puts these
 * into the notice. Without a name to show, a general text takes their place.
 */
import { isAdminRole } from '@quorvel/core/agents/permissions.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { memberListOptions } from '@quorvel/core/workspace/members.ts'
import { Notice } from '@quorvel/ui/components/notice.tsx'
import { useQuery } from '@tanstack/react-query'
import { Eye } from 'lucide-react'

/**
 * Empty names are removed before the cut, so an admin without a name doesn't use up one of the
 * three places.
 */
const managerNames = (members: readonly Member[]): string[] =>
  members
    .filter(({ role }) => isAdminRole(role))
    .map(({ name }) => name)
    .filter((name) => name !== '')
    .slice(0, 3)

/** Tells members who can't change the workspace's settings whom they can ask. */
export function SettingsReadOnlyNotice({ wsId }: { wsId: string }) {
  const { t } = useT('settings')
  // While the members are loading or if that fails, `names` is empty and the general text is
  // shown. `managerNames` is defined outside the component, so the query doesn't run it again on
  // each render.
  const { data: names = [] } = useQuery({ ...memberListOptions(wsId), select: managerNames })
  return (
    <Notice role="note" icon={<Eye />} className="mt-4">
      <div className="font-medium">{t(($) => $.layout.read_only.title)}</div>
      <div className="text-muted-foreground">
        {names.length > 0
          ? t(($) => $.layout.read_only.contact, { names: names.join(t(($) => $.layout.read_only.separator)) })
          : t(($) => $.layout.read_only.description)}
      </div>
    </Notice>
  )
}
