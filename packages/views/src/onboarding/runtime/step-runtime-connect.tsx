import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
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

/** After this time without a runtime there is probably none. */
const EMPTY_TIMEOUT_MS = 8000
/** Longer, for a machine that is still looking for its tools. */
const EMPTY_HARD_TIMEOUT_MS = 30_000

/** Goes on with a runtime and a model, which is empty for the usual one, or without any. */
export type OnRuntimeChosen = (runtime?: AgentRuntime, model?: string) => Promise<unknown>

interface StepRuntimeConnectProps {
  wsId: string
  wsSlug: string
  onNext: OnRuntimeChosen
  /** Has this machine look for its tools again. */
  onRefresh?: (() => Promise<unknown>) | undefined
  /** This machine is still looking. */
  runtimesPending?: boolean
}

/** Whether the time in which a runtime should have come is over. It begins anew with each `epoch`. */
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

/** Watches the runtimes of this machine appear, and gives one to the assistant. */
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
      // The flow has said what went wrong, and the step stays.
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
      await client.invalidateQueries({ queryKey: runtimeKeys.all(wsId) })
      setEpoch((count) => count + 1)
    } catch {
      // This machine could not look again. The button is there for another try.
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
