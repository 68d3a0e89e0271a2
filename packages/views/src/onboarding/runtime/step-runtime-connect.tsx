import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { refreshAndWait } from '@quorvel/core/cache/refresh-and-wait.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { runtimeDisplayLabel } from '@quorvel/core/runtimes/runtime-labels.ts'
import { runtimeKeys } from '@quorvel/core/runtimes/keys.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useState } from 'react'
import { StepFooter } from '../frame/step-blocks.tsx'
import { STEP_ENTRANCE } from '../frame/step-shell.tsx'
import { OrsaIntro } from './orsa-intro.tsx'
import { EmptyView, FoundView, ScanningView } from './runtime-views.tsx'
import { useRuntimePicker } from './use-runtime-picker.ts'

/** How long to keep scanning while nothing suggests that a runtime is about to register. */
const EMPTY_TIMEOUT_MS = 8000
/** How long to keep scanning while the local daemon is still detecting tools. */
const EMPTY_HARD_TIMEOUT_MS = 30_000

/** Called without a runtime when the user skips the step. An empty model means the runtime's default. */
export type OnRuntimeChosen = (runtime?: AgentRuntime, model?: string) => Promise<unknown>

interface StepRuntimeConnectProps {
  wsId: string
  wsSlug: string
  onNext: OnRuntimeChosen
  /** Restarts the local daemon, which then detects installed tools again. */
  onRefresh?: (() => Promise<unknown>) | undefined
  /** Whether the local daemon is still detecting tools. */
  runtimesPending?: boolean
}

/** Whether the runtime list has been empty for too long. A new `epoch` restarts the timers. */
function useIsOverdue(isEmpty: boolean, epoch: number, isPending: boolean): boolean {
  const [late, setLate] = useState<{ epoch: number; isHard: boolean } | null>(null)
  useEffect(() => {
    if (!isEmpty) return undefined
    const timers = [
      setTimeout(() => setLate({ epoch, isHard: false }), EMPTY_TIMEOUT_MS),
      setTimeout(() => setLate({ epoch, isHard: true }), EMPTY_HARD_TIMEOUT_MS),
    ]
    return () => {
      timers.forEach(clearTimeout)
      setLate(null)
    }
  }, [isEmpty, epoch])
  return late?.epoch === epoch && (late.isHard || !isPending)
}

/** The runtime step on the desktop: waits for the local daemon to register runtimes, then lets the user pick one for the assistant. */
export function StepRuntimeConnect({
  wsId,
  wsSlug,
  onNext,
  onRefresh,
  runtimesPending = false,
}: StepRuntimeConnectProps) {
  const { t } = useT('onboarding')
  const client = useQueryClient()
  const currentUserId = useAuthStore(({ user }) => user?.id ?? null)
  const { runtimes, selected, selectedId, setSelectedId, hasRuntimes } = useRuntimePicker(wsId, wsSlug)
  const [model, setModel] = useState('')
  const [submitting, setSubmitting] = useState<'continue' | 'skip' | null>(null)
  const [isRefreshing, setRefreshing] = useState(false)
  const [epoch, setEpoch] = useState(0)
  const isOverdue = useIsOverdue(!hasRuntimes, epoch, runtimesPending)
  const phase = hasRuntimes ? 'found' : isOverdue ? 'empty' : 'scanning'

  const submit = async (kind: 'continue' | 'skip') => {
    if (submitting || (kind === 'continue' && !selected)) return
    setSubmitting(kind)
    try {
      await (kind === 'continue' ? onNext(selected, model) : onNext())
    } catch {
      // The flow has already shown the error.
    } finally {
      setSubmitting(null)
    }
  }
  const skip = () => void submit('skip')

  const refreshAll = async () => {
    if (isRefreshing) return
    setRefreshing(true)
    try {
      await onRefresh?.()
      await refreshAndWait(client, [runtimeKeys.all(wsId)])
      setEpoch((count) => count + 1)
    } catch {
      // The daemon did not restart. The button stays, so the user can try again.
    } finally {
      setRefreshing(false)
    }
  }
  const refresh = { refreshing: isRefreshing, onRefresh: () => void refreshAll() }

  const hints = {
    found: selected
      ? t(($) => $.step_runtime.hint_selected, { name: runtimeDisplayLabel(selected) })
      : t(($) => $.step_runtime.hint_pick),
    scanning: t(($) => $.step_runtime.hint_waiting),
  }
  return (
    <>
      <div key={phase} className={STEP_ENTRANCE}>
        <OrsaIntro />
        {phase === 'scanning' && <ScanningView />}
        {phase === 'empty' && <EmptyView {...refresh} onSkip={skip} skipping={submitting === 'skip'} />}
        {phase === 'found' && (
          <FoundView
            {...refresh}
            wsSlug={wsSlug}
            runtimes={runtimes}
            selectedId={selectedId}
            onSelect={setSelectedId}
            model={model}
            onModelChange={setModel}
            currentUserId={currentUserId}
          />
        )}
      </div>
      {phase !== 'empty' && (
        <StepFooter hint={hints[phase]}>
          {phase === 'found' && (
            <Button
              size="lg"
              loading={submitting === 'continue'}
              disabled={!selected || submitting !== null}
              onClick={() => void submit('continue')}
            >
              {t(($) => $.step_runtime.continue)}
            </Button>
          )}
          <Button
            variant="ghost"
            size="lg"
            loading={submitting === 'skip'}
            disabled={submitting !== null}
            onClick={skip}
          >
            {t(($) => $.step_runtime.skip)}
          </Button>
        </StepFooter>
      )}
    </>
  )
}
