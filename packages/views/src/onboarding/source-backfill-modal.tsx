import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import {
  agentCompletedIssueCountOptions,
  needsSourceBackfill,
  useSourceBackfillDismissCount,
} from '@quorvel/core/onboarding/source-backfill.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Dialog, DialogContent } from '@quorvel/ui/components/dialog.tsx'
import { prefersReducedMotion } from '@quorvel/ui/lib/motion.ts'
import { useQuery } from '@tanstack/react-query'
import { useEffect, useRef, useState } from 'react'
import { useDevPromptStore } from '../whats-new/dev-prompts.ts'
import { isQuietMoment } from '../whats-new/quiet-moment.ts'
import { useSessionPromptStore } from '../whats-new/session-prompts.ts'

const SourceBackfillDialogBody = lazyComponent(() => import('./survey/source-survey.tsx'))

const OPEN_DELAY_MS = 700
const LEAST_DONE_ISSUES = 3

/** Asks the user once where they heard of the product, after agents have finished some issues in the workspace. */
export function SourceBackfillModal() {
  const user = useAuthStore((state) => state.user)
  const wsId = useWorkspaceId()
  const [dismissCount, bump] = useSourceBackfillDismissCount(user?.id)
  const isEligible = needsSourceBackfill(user, dismissCount)
  const { data: doneCount = 0, isPending } = useQuery({
    ...agentCompletedIssueCountOptions(wsId),
    enabled: isEligible && wsId !== '',
  })
  const isDue = isEligible && doneCount >= LEAST_DONE_ISSUES
  const isDeciding = isEligible && wsId !== '' && isPending

  /** The user for whom the dialog has already opened. It opens once for each user. */
  const [shownTo, setShownTo] = useState<string>()
  const [isOpen, setOpen] = useState(false)
  const userId = user?.id
  if (userId === undefined && shownTo !== undefined) {
    setShownTo(undefined)
    setOpen(false)
  }
  const isWaiting = isDue && shownTo !== userId
  useEffect(() => {
    if (userId === undefined || !isWaiting) return undefined
    let timer: ReturnType<typeof setTimeout>
    const open = () => {
      // The dialog takes the focus, so it waits for somebody who is writing.
      if (!isQuietMoment()) {
        timer = setTimeout(open, OPEN_DELAY_MS)
        return
      }
      setShownTo(userId)
      setOpen(true)
    }
    timer = setTimeout(open, prefersReducedMotion() ? 0 : OPEN_DELAY_MS)
    return () => clearTimeout(timer)
  }, [userId, isWaiting])

  const isWanted = useDevPromptStore(({ pending }) => pending.has('survey'))
  useEffect(() => {
    if (!isWanted || userId === undefined || !useDevPromptStore.getState().take('survey')) return
    setShownTo(userId)
    setOpen(true)
  }, [isWanted, userId])

  // The survey's code loads on first use. Until then the close button is the only control, and would take the focus.
  const popup = useRef<HTMLDivElement>(null)
  const isShown = isOpen && userId !== undefined && userId === shownTo
  useEffect(() => {
    if (isShown) useSessionPromptStore.getState().markPrompted()
  }, [isShown])
  const isPromptPending = isShown || isDeciding || isWaiting
  useEffect(() => {
    useSessionPromptStore.getState().setSurveyPending(isPromptPending)
    return () => useSessionPromptStore.getState().setSurveyPending(false)
  }, [isPromptPending])

  return (
    <Dialog
      // This dialog opens by itself, so a click outside of it may have been meant for the page.
      disablePointerDismissal
      open={isShown}
      onOpenChange={(next) => {
        if (next) return
        bump()
        setOpen(false)
      }}
    >
      <DialogContent ref={popup} initialFocus={popup} className="gap-0 overflow-hidden p-0 sm:max-w-[620px]">
        <SourceBackfillDialogBody onComplete={() => setOpen(false)} />
      </DialogContent>
    </Dialog>
  )
}
