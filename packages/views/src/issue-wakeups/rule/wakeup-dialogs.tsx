import { hasStatus } from '@quorvel/core/api/api-error.ts'
import { useEditWakeupInstruction } from '@quorvel/core/issue-wakeups/wakeup-mutations.ts'
import { issueWakeupsOptions } from '@quorvel/core/issue-wakeups/wakeup-lists.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { browserTimezone } from '@quorvel/core/schedules/time-zones.ts'
import type { IssueWakeup } from '@quorvel/core/types/wakeup.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@quorvel/ui/components/dialog.tsx'
import { FieldError } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Label } from '@quorvel/ui/components/label.tsx'
import { useIsBusy } from '@quorvel/ui/hooks/use-blocks-closing.ts'
import { useQuery } from '@tanstack/react-query'
import { createContext, use, useId, useMemo, useState, type ReactNode } from 'react'
import { useWakeupText } from '../use-wakeup-text.ts'
import type { WakeupText } from '../wakeup-text.ts'
import { InstructionForm } from './instruction-form.tsx'

export interface WakeupReference {
  workspaceId: string
  issueId: string
  wakeupId: string
}

interface WakeupDialogs {
  /** The texts of all rules in the list. */
  text: WakeupText
  editInstruction: (wakeup: WakeupReference) => void
  /** `submit` receives the new time. The dialog closes when it resolves. */
  reschedule: (submit: (at: string) => Promise<unknown>) => void
}

const WakeupDialogsContext = createContext<WakeupDialogs | null>(null)

export function useWakeupDialogs(): WakeupDialogs {
  const dialogs = use(WakeupDialogsContext)
  if (!dialogs) throw new Error('A wakeup needs WakeupDialogsProvider around its list')
  return dialogs
}

type OpenDialog =
  | { kind: 'instruction'; wakeup: WakeupReference }
  | { kind: 'reschedule'; submit: (at: string) => Promise<unknown> }

/**
 * Holds the dialogs for a list of rules. They aren't in the rows, because a row can disappear at any time (its rule fires, a refetch
 * fails) and would take the typed text with it.
 */
export function WakeupDialogsProvider({ children }: { children: ReactNode }) {
  /** `count` is the key of the form, so that each opening mounts a new one. */
  const [{ dialog, count }, setState] = useState<{ dialog?: OpenDialog; count: number }>({ count: 0 })
  const [isOpen, setIsOpen] = useState(false)
  const text = useWakeupText()
  const dialogs = useMemo<WakeupDialogs>(() => {
    const show = (next: OpenDialog) => {
      setState((before) => ({ dialog: next, count: before.count + 1 }))
      setIsOpen(true)
    }
    return {
      text,
      editInstruction: (wakeup) => show({ kind: 'instruction', wakeup }),
      reschedule: (submit) => show({ kind: 'reschedule', submit }),
    }
  }, [text])
  const onClose = () => setIsOpen(false)
  return (
    <WakeupDialogsContext value={dialogs}>
      {children}
      <Dialog open={isOpen} onOpenChange={setIsOpen}>
        {dialog && (
          <DialogContent>
            {dialog.kind === 'instruction' ? (
              <InstructionLoader key={count} {...dialog.wakeup} onClose={onClose} />
            ) : (
              <RescheduleForm key={count} submit={dialog.submit} onClose={onClose} />
            )}
          </DialogContent>
        )}
      </Dialog>
    </WakeupDialogsContext>
  )
}

interface DialogProps {
  onClose: () => void
}

/** Lists that are visible are never older, so the form can open without a request. */
const VISIBLE_LIST_AGE_MS = 15_000

function InstructionLoader({ workspaceId, issueId, wakeupId, ...props }: WakeupReference & DialogProps) {
  const { t } = useT('issues')
  const list = useQuery({
    ...issueWakeupsOptions(workspaceId, issueId),
    refetchInterval: false,
    staleTime: VISIBLE_LIST_AGE_MS,
  })
  const [opened, setOpened] = useState<IssueWakeup>()
  const isCurrent = list.isSuccess && !list.isStale
  const found = isCurrent ? list.data.find(({ id }) => id === wakeupId) : undefined
  // The form keeps the rule as it was on opening: the server compares it with the current one.
  if (found && !opened) setOpened(found)
  return (
    <>
      <DialogHeader>
        <DialogTitle>{t(($) => $.wakeups.edit_instruction)}</DialogTitle>
        <DialogDescription>{t(($) => $.wakeups.instruction_effect)}</DialogDescription>
      </DialogHeader>
      {opened ? (
        <WakeupInstructionForm workspaceId={workspaceId} wakeup={opened} {...props} />
      ) : list.isFetching ? (
        <p role="status" className="text-muted-foreground">
          {t(($) => $.wakeups.instruction_loading)}
        </p>
      ) : isCurrent ? (
        <p role="alert">{t(($) => $.wakeups.rule_gone)}</p>
      ) : (
        <Button variant="ghost" onClick={() => void list.refetch()}>
          {t(($) => $.wakeups.retry)}
        </Button>
      )}
    </>
  )
}

function WakeupInstructionForm({
  workspaceId,
  wakeup,
  onClose,
}: { workspaceId: string; wakeup: IssueWakeup } & DialogProps) {
  const { t } = useT('issues')
  const { text } = useWakeupDialogs()
  const { mutateAsync: save } = useEditWakeupInstruction(workspaceId, wakeup.issue_id)
  const { id, instruction: initial = '', revision = 0 } = wakeup
  return (
    <InstructionForm
      ruleId={id}
      initial={initial}
      rows={8}
      texts={{
        label: t(($) => $.wakeups.instruction_title),
        cancel: t(($) => $.wakeups.instruction_cancel),
        save: t(($) => $.wakeups.instruction_save),
        saving: t(($) => $.wakeups.instruction_saving),
        invalid: t(($) => $.wakeups.instruction_invalid),
      }}
      onSave={(instruction) => save({ id, instruction, expected_instruction: initial, revision })}
      failureText={(failure) =>
        hasStatus(failure, 404)
          ? t(($) => $.wakeups.instruction_gone)
          : text.error(
              failure,
              t(($) => $.wakeups.instruction_save_error),
            )
      }
      onSaved={onClose}
      onCancel={onClose}
    />
  )
}

function RescheduleForm({ submit, onClose }: { submit: (at: string) => Promise<unknown> } & DialogProps) {
  const { t } = useT('issues')
  const { text } = useWakeupDialogs()
  const [value, setValue] = useState('')
  const [error, setError] = useState('')
  const [isSaving, setIsSaving] = useState(false)
  useIsBusy(isSaving)
  const [fieldId, errorId] = [useId(), useId()]
  const label = t(($) => $.wakeups.reschedule)

  const send = async () => {
    if (isSaving) return
    const at = new Date(value)
    // Negated, so that an invalid date is rejected as well.
    if (!(at.getTime() > Date.now())) {
      setError(t(($) => $.wakeups.future_time))
      return
    }
    setIsSaving(true)
    try {
      await submit(at.toISOString())
      onClose()
    } catch (failure) {
      setError(
        text.error(
          failure,
          t(($) => $.wakeups.enable_error),
        ),
      )
    }
    setIsSaving(false)
  }
  return (
    <form
      noValidate
      className="flex flex-col gap-3"
      onSubmit={(event) => {
        event.preventDefault()
        void send()
      }}
    >
      <DialogHeader>
        <DialogTitle>{label}</DialogTitle>
      </DialogHeader>
      <Label htmlFor={fieldId}>{t(($) => $.wakeups.local_time, { timezone: browserTimezone() })}</Label>
      <Input
        id={fieldId}
        type="datetime-local"
        required
        value={value}
        aria-invalid={error !== ''}
        aria-describedby={error ? errorId : undefined}
        onChange={({ target }) => {
          setValue(target.value)
          setError('')
        }}
      />
      {error && <FieldError id={errorId}>{error}</FieldError>}
      <DialogFooter>
        <Button type="submit" loading={isSaving}>
          {label}
        </Button>
      </DialogFooter>
    </form>
  )
}
