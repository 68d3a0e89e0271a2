import { api } from '@quorvel/core/api/client.ts'
import type { CodexSessionOperation, CodexThread } from '@quorvel/core/api/endpoints/codex-sessions.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { FieldError } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { useInfiniteQuery, useMutation, useQuery, useQueryClient } from '@tanstack/react-query'
import { useId, useState, type ReactNode, type SyntheticEvent } from 'react'
import { refresh } from '@quorvel/core/cache/entries.ts'
import { ObjectSection } from '../../layout/object-page/object-section.tsx'

const isActive = ({ status }: CodexThread) => status?.type === 'active'

/** Loads the Codex threads of a machine and provides the mutations for them. Sends no request until `isOpen` is true. */
function useCodexSessions(wsId: string, runtimeId: string, isOpen: boolean, threadId: string) {
  const client = useQueryClient()
  const prefix = ['codex-sessions', wsId, runtimeId]
  const keys = { list: [...prefix, 'list'], bindings: [...prefix, 'bindings'], detail: [...prefix, 'detail', threadId] }
  const pages = useInfiniteQuery({
    queryKey: keys.list,
    queryFn: ({ pageParam, signal }) => api.listCodexSessions(runtimeId, pageParam, signal),
    initialPageParam: undefined as string | undefined,
    getNextPageParam: ({ nextCursor }) => nextCursor || undefined,
    enabled: isOpen,
    refetchInterval: 15_000,
    staleTime: 0,
    retry: false,
  })
  const bindings = useQuery({
    queryKey: keys.bindings,
    queryFn: ({ signal }) => api.listCodexSessionBindings(runtimeId, signal),
    enabled: isOpen,
  })
  const detail = useQuery({
    queryKey: keys.detail,
    queryFn: ({ signal }) => api.getCodexSession(runtimeId, threadId, signal),
    enabled: threadId !== '',
    refetchInterval: ({ state }) => (state.data?.activeTurnId ? 3000 : 15_000),
    staleTime: 0,
    retry: false,
  })
  const bind = useMutation({
    mutationFn: (bound: boolean) => api.setCodexSessionBinding(runtimeId, threadId, bound),
    onSuccess: () => refresh(client, keys.bindings, { exact: true }),
  })
  const control = useMutation({
    mutationFn: async ({ operation, mustBind }: { operation: CodexSessionOperation; mustBind: boolean }) => {
      if (mustBind) {
        await api.setCodexSessionBinding(runtimeId, operation.thread_id, true)
        refresh(client, keys.bindings, { exact: true })
      }
      await api.controlCodexSession(runtimeId, operation)
    },
    onSettled: (_answer, _error, { operation }) => {
      refresh(client, [...prefix, 'detail', operation.thread_id], { exact: true })
      refresh(client, keys.list, { exact: true })
    },
  })
  return { pages, bindings, detail, bind, control }
}

/** Lists the Codex conversations stored on a machine. The runtime's owner can read and continue them. */
export function CodexSessions({ wsId, runtimeId }: { wsId: string; runtimeId: string }) {
  const { t } = useT('runtimes')
  const failureText = useFailureText()
  const [isOpen, setOpen] = useState(false)
  const [threadId, setThreadId] = useState('')
  const [message, setMessage] = useState('')
  const { pages, bindings, detail, bind, control } = useCodexSessions(wsId, runtimeId, isOpen, threadId)

  const threads = pages.data?.pages.flatMap(({ data }) => data) ?? []
  const isBound = bindings.data?.some(({ thread_id }) => thread_id === threadId) ?? false
  const turnId = detail.data?.activeTurnId
  const isSelectedActive = turnId !== undefined || (detail.data !== undefined && isActive(detail.data.thread))
  const isBusy = bind.isPending || control.isPending
  const canSend = detail.isSuccess && bindings.isSuccess && !isBusy && (!isSelectedActive || turnId !== undefined)
  const failures = [pages, bindings, detail, bind, control].flatMap(({ error }) => (error ? [failureText(error)] : []))

  const select = (id: string) => {
    setThreadId(id)
    setMessage('')
    bind.reset()
    control.reset()
  }
  const handleRefresh = () => {
    void pages.refetch()
    if (threadId) void detail.refetch()
  }
  const submit = (event: SyntheticEvent) => {
    event.preventDefault()
    if (message.trim() === '' || !canSend) return
    const operation: CodexSessionOperation = turnId
      ? { action: 'steer', thread_id: threadId, turn_id: turnId, message }
      : { action: 'send', thread_id: threadId, message }
    control.mutate(
      { operation, mustBind: !isBound },
      // Keeps what was typed during the request.
      { onSuccess: () => setMessage((typed) => (typed === message ? '' : typed)) },
    )
  }
  const loading = <Status>{t(($) => $.codex_sessions.loading)}</Status>

  return (
    <ObjectSection
      title={t(($) => $.codex_sessions.title)}
      action={
        <Button
          variant="outline"
          size="sm"
          disabled={isOpen && pages.isFetching}
          onClick={() => (isOpen ? handleRefresh() : setOpen(true))}
        >
          {isOpen ? t(($) => $.codex_sessions.refresh) : t(($) => $.codex_sessions.open)}
        </Button>
      }
    >
      <div className="flex flex-col gap-3 rounded-card border border-surface-border bg-surface p-3">
        {!isOpen && <p className="text-muted-foreground">{t(($) => $.codex_sessions.host)}</p>}
        {failures.map((failure, index) => (
          <FieldError key={index}>{failure}</FieldError>
        ))}
        {isOpen && (pages.isLoading || pages.isFetchingNextPage) && loading}
        {pages.data && threads.length === 0 && (
          <p className="text-muted-foreground">{t(($) => $.codex_sessions.empty)}</p>
        )}
        {isOpen && (
          <div className="flex max-h-64 flex-col gap-0.5 overflow-y-auto">
            {threads.map((thread) => (
              <ThreadButton
                key={thread.id}
                isSelected={thread.id === threadId}
                isRunning={isActive(thread) || (thread.id === threadId && isSelectedActive)}
                disabled={isBusy}
                label={thread.name || thread.preview || thread.id}
                cwd={thread.cwd}
                onPress={() => select(thread.id)}
              />
            ))}
            {bindings.data
              ?.filter(({ thread_id }) => !threads.some(({ id }) => id === thread_id))
              .map(({ thread_id }) => (
                <Button
                  key={thread_id}
                  variant="outline"
                  size="sm"
                  aria-pressed={thread_id === threadId}
                  disabled={isBusy}
                  className="w-fit font-mono aria-pressed:bg-surface-selected"
                  onClick={() => select(thread_id)}
                >
                  {thread_id}
                </Button>
              ))}
          </div>
        )}
        {pages.hasNextPage && (
          <Button
            variant="ghost"
            size="sm"
            className="w-fit"
            disabled={pages.isFetching}
            onClick={() => void pages.fetchNextPage()}
          >
            {t(($) => $.codex_sessions.more)}
          </Button>
        )}
        {threadId && (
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
            {detail.isLoading && loading}
            {detail.data && (
              <>
                <Messages messages={detail.data.messages} />
                {detail.data.thread.cwd && (
                  <p className="font-mono text-caption wrap-anywhere text-muted-foreground">{detail.data.thread.cwd}</p>
                )}
                <MessageForm
                  message={message}
                  onChange={setMessage}
                  onSubmit={submit}
                  canSend={canSend && message.trim() !== ''}
                  submitLabel={
                    !isBound
                      ? t(($) => $.codex_sessions.bind_send)
                      : turnId
                        ? t(($) => $.codex_sessions.steer)
                        : t(($) => $.codex_sessions.continue_session)
                  }
                >
                  {isBound && turnId && (
                    <Button
                      variant="outline"
                      disabled={control.isPending}
                      onClick={() =>
                        control.mutate({
                          operation: { action: 'stop', thread_id: threadId, turn_id: turnId },
                          mustBind: false,
                        })
                      }
                    >
                      {t(($) => $.codex_sessions.stop)}
                    </Button>
                  )}
                </MessageForm>
              </>
            )}
            {control.isPending && loading}
          </div>
        )}
      </div>
    </ObjectSection>
  )
}

const Status = ({ children }: { children: ReactNode }) => (
  <p role="status" className="flex items-center gap-2 text-muted-foreground">
    <Spinner />
    {children}
  </p>
)

interface ThreadButtonProps {
  isSelected: boolean
  isRunning: boolean
  disabled: boolean
  label: string
  cwd: string | undefined
  onPress: () => void
}

function ThreadButton({ isSelected, isRunning, disabled, label, cwd, onPress }: ThreadButtonProps) {
  const { t } = useT('runtimes')
  return (
    <button
      type="button"
      aria-pressed={isSelected}
      disabled={disabled}
      onClick={onPress}
      className="flex items-center gap-2 rounded-sm px-2 py-1.5 text-left hover:bg-surface-hover disabled:opacity-50 aria-pressed:bg-surface-selected"
    >
      <span className="min-w-0 flex-1">
        <span className="block truncate">{label}</span>
        {cwd && <span className="block truncate font-mono text-caption text-muted-foreground">{cwd}</span>}
      </span>
      {isRunning && <Badge variant="brand">{t(($) => $.codex_sessions.running)}</Badge>}
    </button>
  )
}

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
  submitLabel: string
  children: ReactNode
}

function MessageForm({ message, onChange, onSubmit, canSend, submitLabel, children }: MessageFormProps) {
  const { t } = useT('runtimes')
  const id = useId()
  return (
    <form onSubmit={onSubmit} className="flex flex-col gap-1.5">
      <label htmlFor={id} className="text-label">
        {t(($) => $.codex_sessions.message)}
      </label>
      <div className="flex gap-2">
        <Input id={id} maxLength={4000} value={message} onChange={(event) => onChange(event.target.value)} />
        <Button type="submit" disabled={!canSend}>
          {submitLabel}
        </Button>
        {children}
      </div>
    </form>
  )
}
