import { useT } from '@quorvel/core/lib/use-t.ts'
import { paths } from '@quorvel/core/paths/workspace-paths.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Mail } from 'lucide-react'
import { useNavigation } from '../navigation/navigation-context.tsx'
import { PlaceholderScreen } from '../placeholders/placeholder-screen.tsx'
import { DragStrip } from '../platform/drag-strip.tsx'

interface InvitationsPageProps {
  /** Stands first. */
  invitationId?: string | undefined
  onBack?: (() => void) | undefined
}

// placeholder: the invitations of the person, to join or decline
export function InvitationsPage({ onBack }: InvitationsPageProps) {
  const { t } = useT('onboarding')
  const { push } = useNavigation()
  return (
    <div className="flex min-h-full flex-col">
      <DragStrip />
      <div className="m-auto flex flex-col items-center pb-12">
        <PlaceholderScreen icon={Mail} title={t(($) => $.invitations.title)} />
        {onBack ? (
          <Button variant="outline" onClick={onBack}>
            {t(($) => $.common.back)}
          </Button>
        ) : (
          <Button variant="outline" onClick={() => push(paths.newWorkspace())}>
            {t(($) => $.step_workspace.cta_create_workspace)}
          </Button>
        )}
      </div>
    </div>
  )
}
