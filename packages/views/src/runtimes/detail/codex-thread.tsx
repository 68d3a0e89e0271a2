/*
 * Displays one Codex thread and sends messages into it. The typed text is kept per thread by
 * `useKeptText`, while the messages, bindings and running turn come from the `sessions` object
 * that the thread list uses too. A submit becomes a new message or steers the running turn, and
 * asks for the thread to be shared first if it is not yet. Only after success is the sent text
 * removed from the draft.
 */
import type { CodexSessionOperation } from '@quorvel/core/api/endpoints/codex-sessions.ts'
import { useKeptText } from '@quorvel/core/drafts/use-kept-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import { KEEPS_TEXT } from '@quorvel/ui/lib/typed-text.ts'
import { useId, type ReactNode, type SyntheticEvent } from 'react'
import { TextLength } from '../../settings/auto-save/text-length.tsx'
import type { CodexSessionsState } from './use-codex-sessions.ts'

/**
 * Compared with the untrimmed string length, so spaces at the ends count. A message of 4000 can be
 * sent; at 4001 the field is marked invalid and the button is disabled.
 */
const MAX_MESSAGE_LENGTH = 4000

interface CodexThreadProps {
  threadId: string
  sessions: CodexSessionsState
}

/** The open thread: its messages, and the form that continues it. Mount it anew for each thread. */
export function CodexThread({ threadId, sessions }: CodexThreadProps) {
  const { t } = useT('runtimes')
  const { bindings, detail, bind, control, turnId, isRunning, isBusy } = sessions
  // The thread id is part of the draft's key, so switching threads brings back the text that was
  // left in each.
  const { text: message, edit, settle } = useKeptText('message', threadId, '')
  // Also false while the bindings are still loading. That is why `canSend` requires
  // `bindings.isSuccess`: otherwise a shared thread could be taken for an unshared one.
  const isBound = bindings.data?.some(({ thread_id }) => thread_id === threadId) ?? false
  // A running thread accepts input only if the id of its turn is known, because steering must name
  // the turn. Without the id, the form waits.
  const canSend =
    message.trim() !== '' &&
    message.length <= MAX_MESSAGE_LENGTH &&
    detail.isSuccess &&
    bindings.isSuccess &&
    !isBusy &&
    (!isRunning || turnId !== undefined)

  // Prevents the browser's own form submission, which would reload the page, and then repeats the
  // check that disables the button.
  const submit = async (event: SyntheticEvent) => {
    event.preventDefault()
    if (!canSend) return
    // Both forms carry the text as typed; the trimming in `canSend` only tests for blank messages.
    const operation: CodexSessionOperation = turnId
      ? { action: 'steer', thread_id: threadId, turn_id: turnId, message }
      : { action: 'send', thread_id: threadId, message }
    // `mutateAsync` rejects on failure, so the draft is settled only after success. The user may
    // have typed on in the meantime: if "Once more" was sent and the field holds "Once more And
    // the tail", "And the tail" remains. Text that no longer starts with the sent message is left
    // alone.
    try {
      await control.mutateAsync({ operation, mustBind: !isBound })
      settle(message, (text) => (text.startsWith(message) ? text.slice(message.length).trimStart() : text))
    } catch {
      // The list above shows the error, and the message stays.
    }
  }
  // Never asks for sharing, since the Stop button is shown only for a thread that is already
  // shared.
  const stop = (turn_id: string) =>
    control.mutate({ operation: { action: 'stop', thread_id: threadId, turn_id }, mustBind: false })

  // Sharing needs the loaded thread, but ending it does not, so a shared thread whose messages
  // cannot be read can still be released. The form appears once there is detail data.
  return (
    <div className="flex flex-col gap-3 border-t pt-3">
      <Button
        variant="outline"
        size="sm"
        className="w-fit"
        disabled={isBusy || bindings.isLoading || (!isBound && !detail.data)}
        onClick={() => bind.mutate(!isBound)}
      >
        {isBound ? t(($) => $.codex_sessions.unbind) : t(($) => $.codex_sessions.bind)}
      </Button>
      {detail.isLoading && <CodexLoading />}
      {detail.data && (
        <>
          <Messages messages={detail.data.messages} />
          {detail.data.thread.cwd && (
            <p className="font-mono text-caption wrap-anywhere text-muted-foreground">{detail.data.thread.cwd}</p>
          )}
          <MessageForm
            message={message}
            onChange={edit}
            onSubmit={(event) => void submit(event)}
            canSend={canSend}
            submitLabel={
              !isBound
                ? t(($) => $.codex_sessions.bind_send)
                : turnId
                  ? t(($) => $.codex_sessions.steer)
                  : t(($) => $.codex_sessions.continue_session)
            }
          >
            {isBound && turnId && (
              <Button variant="outline" disabled={control.isPending} onClick={() => stop(turnId)}>
                {t(($) => $.codex_sessions.stop)}
              </Button>
            )}
          </MessageForm>
        </>
      )}
      {control.isPending && <CodexLoading />}
    </div>
  )
}

/**
 * Used for the list, the messages and a running operation alike. `role="status"` lets screen
 * readers announce it.
 */
export function CodexLoading() {
  const { t } = useT('runtimes')
  return (
    <p role="status" className="flex items-center gap-2 text-muted-foreground">
      <Spinner />
      {t(($) => $.codex_sessions.loading)}
    </p>
  )
}

/**
 * Messages carry no id here, so the index is the key; this fits plain text rows without state. Any
 * role other than `user` is labelled Codex, and line breaks in the text are kept.
 */
function Messages({ messages }: { messages: readonly { role: string; text: string }[] }) {
  const { t } = useT('runtimes')
  return (
    <div className="flex max-h-80 flex-col gap-3 overflow-y-auto">
      {messages.map(({ role, text }, index) => (
        <div key={index}>
          <div className="text-caption font-medium text-muted-foreground">
            {role === 'user' ? t(($) => $.codex_sessions.you) : 'Codex'}
          </div>
          <p className="wrap-anywhere whitespace-pre-wrap">{text}</p>
        </div>
      ))}
    </div>
  )
}

interface MessageFormProps {
  message: string
  onChange: (message: string) => void
  onSubmit: (event: SyntheticEvent) => void
  canSend: boolean
  /**
   * Names what a submit will do: share and send, steer the running turn, or continue the thread.
   * It should follow the same conditions as `submit`.
   */
  submitLabel: string
  /**
   * Further buttons, placed after the submit button. They must not submit the form themselves.
   */
  children: ReactNode
}

function MessageForm({ message, onChange, onSubmit, canSend, submitLabel, children }: MessageFormProps) {
  const { t } = useT('runtimes')
  // Ties the label to the input, with an id that stays unique if several forms are on the page.
  const id = useId()
  // Preventing the default of `mousedown` keeps the submit button from taking the focus, while the
  // click still submits. `focusOnMount` acts again for each thread because the parent mounts the
  // form anew.
  return (
    <form onSubmit={onSubmit} className="flex flex-col gap-1.5" {...KEEPS_TEXT}>
      <label htmlFor={id} className="text-label">
        {t(($) => $.codex_sessions.message)}
      </label>
      <div className="flex gap-2">
        <Input
          // The thread opens below a list that can fill the window.
          ref={focusOnMount}
          id={id}
          aria-invalid={message.length > MAX_MESSAGE_LENGTH || undefined}
          value={message}
          onChange={(event) => onChange(event.target.value)}
        />
        {/* The next message can be typed at once. */}
        <Button type="submit" disabled={!canSend} onMouseDown={(event) => event.preventDefault()}>
          {submitLabel}
        </Button>
        {children}
      </div>
      <TextLength text={{ length: message.length, maxLength: MAX_MESSAGE_LENGTH }} />
    </form>
  )
}
