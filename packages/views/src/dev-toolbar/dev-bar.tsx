/*
 * Renders a fixed bar at the bottom of the page, with a popover that lists the features by group.
 * `DevBar` owns the open state and the recording of errors and requests, both of which last as
 * long as it is mounted. `Panel` collects the workspace, user and query client into one context
 * and hands it to each `Feature`, which reads its state through the feature's own hook and picks
 * its commands out of `DEV_COMMANDS`. `Command` then passes the same context to the action it
 * runs.
 */
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { createShortcutChord, formatShortcut } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import { shortcutMatchesEvent } from '@quorvel/core/shortcuts/shortcut-event.ts'
import { useKeyDown } from '@quorvel/core/shortcuts/use-key-down.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useLayoutEffect, useState } from 'react'
import type { DevCommand, DevContext, DevFeature, DevState, Tone } from './dev-feature.ts'
import { DEV_COMMANDS, DEV_FEATURES } from './dev-features.ts'
import { startRecording } from './records.ts'
import './dev-bar.css'

export const BAR_HEIGHT_PX = 24
const chord = createShortcutChord('K', { primary: true, shift: true })

const tones: Record<Tone, string | undefined> = { normal: undefined, warn: 'text-warning', bad: 'text-destructive' }

/** A toolbar for developers. It shows internal states, and has actions that simulate rare situations. */
export default function DevBar() {
  const [isOpen, setOpen] = useState(false)
  // `startRecording` returns its stop function, which React calls as the cleanup on unmount. The
  // recording therefore also runs while the popover is closed.
  useEffect(startRecording, [])
  // A layout effect sets the attribute before the browser paints the bar, so styles that depend on
  // it apply from the first frame.
  useLayoutEffect(() => {
    document.documentElement.toggleAttribute('data-dev-toolbar', true)
    return () => document.documentElement.removeAttribute('data-dev-toolbar')
  }, [])
  useKeyDown((event) => {
    if (!shortcutMatchesEvent(chord, event)) return
    event.preventDefault()
    setOpen((open) => !open)
  })
  return (
    <div
      style={{ height: BAR_HEIGHT_PX }}
      className="fixed inset-x-0 bottom-0 z-40 flex items-center border-t bg-surface-sunken px-2 text-caption"
    >
      <Popover open={isOpen} onOpenChange={setOpen}>
        <PopoverTrigger render={<Button variant="ghost" size="xs" className="h-5" />}>
          Dev tools <span className="text-faint-foreground">{formatShortcut(chord)}</span>
        </PopoverTrigger>
        <PopoverContent side="top" align="start" className="max-h-[70vh] w-96 overflow-y-auto">
          <Panel />
        </PopoverContent>
      </Popover>
    </div>
  )
}

/**
 * A `Set` keeps insertion order, so the headings follow the first feature of each group, and
 * `Prompts` appears once although four features share it.
 */
const groups = [...new Set(DEV_FEATURES.map(({ group }) => group))]

function Panel() {
  const wsId = useWorkspaceId()
  const user = useAuthStore((state) => state.user)
  const context = { wsId, user, queryClient: useQueryClient() }
  return groups.map((group) => (
    <section key={group} className="mb-4 last:mb-0">
      <h2 className="text-caption font-medium text-muted-foreground">{group}</h2>
      {DEV_FEATURES.filter((feature) => feature.group === group).map((feature) => (
        <Feature key={feature.id} {...{ feature, context }} />
      ))}
    </section>
  ))
}

const noState = (): DevState | undefined => undefined

function Feature({ feature, context }: { feature: DevFeature; context: DevContext }) {
  // The hook can differ between features but not between renders of one `Feature`, because `Panel`
  // keys each by `feature.id` and the list is constant. `noState` calls no hooks, and its
  // undefined result leaves just the title and the commands.
  const useDevState = feature.useDevState ?? noState
  // oxlint-disable-next-line react/hooks -- a feature keeps its own for life
  const state = useDevState(context)
  return (
    <article className="mt-2">
      <h3 className="flex justify-between gap-4 text-label">
        {feature.title}
        {state && <span className={cn('font-normal', tones[state.status.tone ?? 'normal'])}>{state.status.text}</span>}
      </h3>
      <dl className="mt-1 grid grid-cols-[auto_1fr] gap-x-4 text-caption">
        {state?.rows?.map(({ label, value, tone = 'normal' }) => (
          <div key={label} className="contents">
            <dt className="text-muted-foreground">{label}</dt>
            <dd className={cn('truncate text-right', tones[tone])}>{value}</dd>
          </div>
        ))}
      </dl>
      {state?.note && <p className="mt-1 text-caption text-muted-foreground">{state.note}</p>}
      <div className="mt-2 flex flex-wrap gap-1">
        {DEV_COMMANDS.filter((command) => command.feature === feature).map((command) => (
          <Command key={command.key} {...{ command, context }} />
        ))}
      </div>
    </article>
  )
}

function Command({ command: { action, choice }, context }: { command: DevCommand; context: DevContext }) {
  // Maps each possible `needs` to whether the context meets it. Without an open workspace, an
  // action that needs one stays listed but is disabled. An action without `needs` is enabled in
  // any case.
  const isMet = { workspace: context.wsId !== '', user: context.user !== null }
  return (
    <Button
      variant="outline"
      size="xs"
      title={action.description}
      disabled={action.needs !== undefined && !isMet[action.needs]}
      onClick={() => action.run(context, choice?.value ?? '')}
    >
      {choice ? `${action.title}: ${choice.label}` : action.title}
    </Button>
  )
}
