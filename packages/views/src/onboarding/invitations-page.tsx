/*
 * Lists the user's pending invitations, with the one from an opened link first, and lets the user
 * join or decline. Two queries feed the page: the list decides what is shown, and the linked
 * invitation serves to explain why it is absent from that list. The component returns early for
 * the first load, a failed list and an empty one, in that order, and each later part relies on the
 * checks before it. useAnswers turns the two mutations into props for the rows and keeps one error
 * for the page, while InvitationsShell frames each of these states.
 */
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { api } from '@quorvel/core/api/client.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { resolvePostAuthDestination } from '@quorvel/core/onboarding/post-auth-destination.ts'
import { paths } from '@quorvel/core/paths/workspace-paths.ts'
import type { Invitation } from '@quorvel/core/types/workspace.ts'
import { myInvitationListOptions } from '@quorvel/core/workspace/my-invitations.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { useQuery } from '@tanstack/react-query'
import { ArrowLeft, LogOut, Mail, Users, type LucideIcon } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { useSignOut } from '../auth/sign-out-question.tsx'
import { AppLink } from '../navigation/app-link.tsx'
import { DragStrip } from '../platform/drag-strip.tsx'
import { useWorkspaceList } from '../workspace/use-workspace-list.ts'
import { InvitationRow } from './invitation-row.tsx'
import { useHasOnboarded } from './use-has-onboarded.ts'
import { useInvitationActions } from './use-invitation-actions.ts'

interface InvitationsPageProps {
  /** From the link that opened the page. This invitation is listed first. */
  invitationId?: string | undefined
  onBack?: (() => void) | undefined
}

/**
 * These values are also the translation keys under linked, so a new one needs a text there.
 */
type LinkedNotice = 'accepted' | 'declined' | 'revoked' | 'expired' | 'missing'

/**
 * Finds the reason why a linked invitation is not in the list. The result is null when nothing
 * certain can be said.
 */
function linkedNotice(invitation: Invitation | undefined, error: Error | null): LinkedNotice | null {
  // A 404 means that the link leads nowhere and gives missing. A 503, or an error that is not an
  // ApiError such as a lost connection, says nothing about the invitation and gives null.
  if (!invitation) return error instanceof ApiError && error.status < 500 ? 'missing' : null
  const { status } = invitation
  // Comparing the literals one by one narrows the status to LinkedNotice. Other statuses, such as
  // one still pending, give null.
  return status === 'accepted' || status === 'declined' || status === 'revoked' || status === 'expired' ? status : null
}

export function InvitationsPage({ invitationId, onBack }: InvitationsPageProps) {
  const { t } = useT('invite')
  const hasOnboarded = useHasOnboarded()
  const { workspaces } = useWorkspaceList()
  const list = useQuery(myInvitationListOptions())
  // Asks again on each mount, because the invitation may have been answered or withdrawn since it
  // was cached. It does not retry, so a dead link is explained at once.
  const linked = useQuery({
    queryKey: ['invitation', invitationId],
    // The assertion holds because enabled stops the query from running by itself while there is no
    // id.
    queryFn: () => api.getInvitation(invitationId!),
    enabled: invitationId !== undefined,
    refetchOnMount: 'always',
    retry: false,
  })
  const { error, row } = useAnswers()

  // Show placeholders only for the first load. Retries after an error are also loading, but must not replace the error message.
  const isFirstLoad = [list, linked].some((read) => read.isLoading && read.errorUpdateCount === 0)
  // A disabled query is not loading, so without a link the list alone decides. With a link the
  // page waits for both, and the notice does not pop in later.
  if (isFirstLoad)
    return (
      <InvitationsShell onBack={onBack}>
        <Skeleton className="h-6 w-1/2" />
        <Skeleton className="h-4 w-3/4" />
        <Skeleton className="h-16 w-full" />
        <Skeleton className="h-16 w-full" />
      </InvitationsShell>
    )

  // Shown in the failed and the empty state, so that neither is a dead end. It is filled for users
  // who have not onboarded, as it is their next step.
  const onward = (
    <Button
      variant={hasOnboarded ? 'outline' : 'default'}
      render={<AppLink href={resolvePostAuthDestination(workspaces, hasOnboarded)} />}
    >
      {hasOnboarded ? t(($) => $.empty.go_to_dashboard) : t(($) => $.empty.continue)}
    </Button>
  )
  // The list failed to load. Saying "No invitations" could be wrong.
  if (!list.data)
    return (
      <InvitationsShell onBack={onBack}>
        <Heading icon={Mail} title={t(($) => $.errors.list_failed)} />
        <div className="flex flex-wrap gap-2">
          <Button loading={list.isFetching} onClick={() => void list.refetch()}>
            {t(($) => $.errors.retry)}
          </Button>
          {onward}
        </div>
      </InvitationsShell>
    )

  // When a later refetch fails, the query keeps its earlier data, so the page goes on showing the
  // list instead of the error screen.
  const pending = list.data
  const first = pending.find(({ id }) => id === invitationId)
  // With Rowing and Chess pending and a link to Chess, the rows are Chess, Rowing. The rest keep
  // their order. A new array is built because pending belongs to the query cache and must not be
  // changed in place.
  const rows = first ? [first, ...pending.filter((invitation) => invitation !== first)] : pending
  // A linked invitation that is in the list needs no explanation, so its own query is consulted
  // only when it is absent.
  const noticeKey = invitationId !== undefined && !first ? linkedNotice(linked.data, linked.error) : null
  const notice = noticeKey && t(($) => $.linked[noticeKey])
  const fault = error && (
    <p role="alert" className="text-label text-destructive">
      {error}
    </p>
  )
  if (rows.length === 0) {
    // The reason for a dead link takes precedence over the general hint. An onboarded user without
    // such a reason sees the title alone. The fault is rendered here as well, since the list can
    // become empty after an answer has failed.
    const hint = notice ?? (hasOnboarded ? undefined : t(($) => $.empty.hint))
    return (
      <InvitationsShell onBack={onBack}>
        <Heading icon={Mail} title={t(($) => $.empty.title)}>
          {hint}
        </Heading>
        <div>{onward}</div>
        {fault}
      </InvitationsShell>
    )
  }
  // If the linked invitation is in the list, it alone gets the filled join button; otherwise all
  // rows do.
  return (
    <InvitationsShell onBack={onBack}>
      <Heading icon={Users} title={t(($) => $.list.title)}>
        {rows.length > 1 && t(($) => $.list.subtitle)}
      </Heading>
      {notice && (
        <p className="rounded-card bg-muted px-3 py-2 text-label font-normal text-muted-foreground">{notice}</p>
      )}
      <ul className="flex flex-col gap-2">
        {rows.map((invitation) => (
          <InvitationRow
            key={invitation.id}
            invitation={invitation}
            highlighted={invitation === first}
            primary={!first || invitation === first}
            {...row(invitation)}
          />
        ))}
      </ul>
      {!hasOnboarded && (
        <AppLink
          href={paths.onboarding()}
          className="self-center text-label text-muted-foreground underline-offset-3 hover:underline"
        >
          {t(($) => $.list.skip)}
        </AppLink>
      )}
      {fault}
    </InvitationsShell>
  )
}

/**
 * Called once for the page, so the rows share one error and one pair of mutations. A new attempt
 * in one row clears the message left by another.
 */
function useAnswers() {
  const { t } = useT('invite')
  const failureText = useFailureText()
  const { accept, decline } = useInvitationActions()
  const [error, setError] = useState<string>()
  // One running answer locks all rows. A mutation remembers the variables of its latest call only,
  // so overlapping answers would show the busy label on the wrong row.
  const disabled = accept.isPending || decline.isPending
  const row = (invitation: Invitation) => {
    // Calling answer during rendering sends nothing; it returns the click handler. The handler
    // clears the old error first, so that it is not taken for the result of the new attempt.
    const answer = (action: typeof accept | typeof decline, name: 'accept_failed' | 'decline_failed') => () => {
      setError(undefined)
      action.mutate(invitation, {
        // Covers failure alone. Callbacks given to mutate do not run once the component has
        // unmounted, so work that must happen in any case does not belong here.
        onError: (failure: unknown) =>
          setError(
            failureText(
              failure,
              t(($) => $.errors[name]),
            ),
          ),
      })
    }
    // The pending check has to come first, because variables is undefined until the mutation has
    // been called.
    return {
      disabled,
      joining: accept.isPending && accept.variables.id === invitation.id,
      declining: decline.isPending && decline.variables.id === invitation.id,
      onAccept: answer(accept, 'accept_failed'),
      onDecline: answer(decline, 'decline_failed'),
    }
  }
  return { error, row }
}

/**
 * Children may be false or undefined, for instance the subtitle of a list with one row; the
 * paragraph and its margin are then left out.
 */
const Heading = ({ icon: Icon, title, children }: { icon: LucideIcon; title: string; children?: ReactNode }) => (
  <header>
    <Icon size={24} aria-hidden className="mb-3 text-muted-foreground" />
    <h1 className="text-title-lg text-balance">{title}</h1>
    {children && <p className="mt-1 text-body text-muted-foreground">{children}</p>}
  </header>
)

function InvitationsShell({ onBack, children }: { onBack?: (() => void) | undefined; children: ReactNode }) {
  const { t } = useT('invite')
  const { signOut, question } = useSignOut()
  // Without onBack an empty span takes the left place, because justify-between would otherwise
  // move the sign-out button there. The automatic margins centre the card in the remaining height
  // and let the page grow with a long list.
  return (
    <div className="flex min-h-full flex-col">
      <DragStrip />
      <div className="flex items-center justify-between px-4">
        {onBack ? (
          <Button variant="ghost" size="sm" onClick={onBack}>
            <ArrowLeft />
            {t(($) => $.header.back)}
          </Button>
        ) : (
          <span />
        )}
        <Button variant="ghost" size="sm" className="not-data-disabled:hover:text-destructive" onClick={signOut}>
          <LogOut />
          {t(($) => $.header.log_out)}
        </Button>
        {question}
      </div>
      <main className="m-auto w-full max-w-lg p-6 pb-16">
        <div className="flex flex-col gap-4 rounded-dialog border border-surface-border bg-surface p-6 shadow-page">
          {children}
        </div>
      </main>
    </div>
  )
}
