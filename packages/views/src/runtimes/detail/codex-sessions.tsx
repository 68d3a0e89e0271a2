/*
 * Shows the section where a runtime's Codex threads are opened, listed and selected.
 * `CodexSessions` owns the open flag and the selected id and passes both to `useCodexSessions`,
 * whose queries and mutations are shared by the list and the open thread. Selecting a thread
 * changes the id, which leads the hook to that thread's detail and mounts a fresh `CodexThread`.
 * Errors from all of these requests are collected above the list.
 */
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { FieldError } from '@quorvel/ui/components/field.tsx'
import { useState } from 'react'
import { ObjectSection } from '../../layout/object-page/object-section.tsx'
import { CodexLoading, CodexThread } from './codex-thread.tsx'
import { isActive, useCodexSessions, type CodexSessionsState } from './use-codex-sessions.ts'

/** Lists the Codex conversations stored on a machine. The runtime's owner can read and continue them. */
export function CodexSessions({ wsId, runtimeId }: { wsId: string; runtimeId: string }) {
  const { t } = useT('runtimes')
  const failureText = useFailureText()
  // Becomes true with the first press of the button and is not set back, after which the same
  // button refreshes instead.
  const [isOpen, setOpen] = useState(false)
  const [threadId, setThreadId] = useState('')
  const sessions = useCodexSessions(wsId, runtimeId, isOpen, threadId)
  const { pages, bindings, detail, bind, control } = sessions
  // Gathers the errors in a fixed order. If listing and sending both failed, two lines appear, the
  // one for the list first. `CodexThread` shows no errors itself and relies on this.
  const failures = [pages, bindings, detail, bind, control].flatMap(({ error }) => (error ? [failureText(error)] : []))

  // Resetting both mutations removes the error of the previous thread, which would otherwise stay
  // above the newly selected one.
  const select = (id: string) => {
    setThreadId(id)
    bind.reset()
    control.reset()
  }
  // Refetches the list, and the messages only if a thread is selected. Bindings are not refetched
  // here.
  const handleRefresh = () => {
    void pages.refetch()
    if (threadId) void detail.refetch()
  }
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
        {isOpen && <ThreadList sessions={sessions} selectedId={threadId} onSelect={select} />}
        {threadId && <CodexThread key={threadId} threadId={threadId} sessions={sessions} />}
      </div>
    </ObjectSection>
  )
}

interface ThreadListProps {
  /**
   * The same object that `CodexThread` receives, so the list and the open thread agree on what is
   * busy or running.
   */
  sessions: CodexSessionsState
  selectedId: string
  onSelect: (threadId: string) => void
}

/** The threads of the machine, and shared ones that are not among the loaded pages. */
function ThreadList({ sessions, selectedId, onSelect }: ThreadListProps) {
  const { t } = useT('runtimes')
  const { pages, bindings, isRunning, isBusy } = sessions
  // Joins the pages loaded so far and is empty before the first one arrives. The text for an empty
  // list therefore also checks `pages.data`, or it would show during loading.
  const threads = pages.data?.pages.flatMap(({ data }) => data) ?? []
  // A shared thread that is not on a loaded page appears as a button with its bare id. If page 1
  // holds `a` and `b` and the bindings name `b` and `c`, only `c` is added; once a later page
  // brings `c`, it moves into the list above with its name.
  return (
    <>
      {(pages.isLoading || pages.isFetchingNextPage) && <CodexLoading />}
      {pages.data && threads.length === 0 && (
        <p className="text-muted-foreground">{t(($) => $.codex_sessions.empty)}</p>
      )}
      <div className="flex max-h-64 flex-col gap-0.5 overflow-y-auto">
        {threads.map((thread) => (
          <ThreadButton
            key={thread.id}
            isSelected={thread.id === selectedId}
            isRunning={isActive(thread) || (thread.id === selectedId && isRunning)}
            disabled={isBusy}
            label={thread.name || thread.preview || thread.id}
            cwd={thread.cwd}
            onPress={() => onSelect(thread.id)}
          />
        ))}
        {bindings.data
          ?.filter(({ thread_id }) => !threads.some(({ id }) => id === thread_id))
          .map(({ thread_id }) => (
            <Button
              key={thread_id}
              variant="outline"
              size="sm"
              aria-pressed={thread_id === selectedId}
              disabled={isBusy}
              className="w-fit font-mono aria-pressed:bg-surface-selected"
              onClick={() => onSelect(thread_id)}
            >
              {thread_id}
            </Button>
          ))}
      </div>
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
    </>
  )
}

interface ThreadButtonProps {
  isSelected: boolean
  /**
   * True if the list entry is active, or if this is the selected thread and the shared state says
   * that it is running.
   */
  isRunning: boolean
  disabled: boolean
  /**
   * The caller takes the name, then the preview, then the id. It uses `||`, so an empty name also
   * falls through to the next.
   */
  label: string
  /**
   * Working directory of the thread. The second line is left out when it is missing or empty.
   */
  cwd: string | undefined
  onPress: () => void
}

/**
 * Both texts are cut off when too long; `min-w-0` lets the column shrink so that this works and
 * the badge keeps its place.
 */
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
