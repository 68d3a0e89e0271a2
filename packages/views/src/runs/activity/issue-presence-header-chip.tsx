/*
 * Renders a header chip with a few avatars and a count of the people and agents who share the
 * description, and a popover that lists them. Collaborators are split into editors and watchers,
 * and both the avatar stack and the popover put editors first. An editor's row shows the section
 * returned by `locate` and jumps to the caret when clicked. That section is read during rendering,
 * so while the popover is open a caret subscription forces new renders to keep it current.
 */
import { onceAFrame } from '@quorvel/core/lib/once-a-frame.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { useEffect, useReducer, useState, type CSSProperties, type ReactNode } from 'react'
import { ActorMark } from '../../actors/actor-mark.tsx'
import type { DocCollaborator } from '../../docs/live/collaborators.ts'
import { CHIP_HOVER, chipClass } from './issue-agent-header-chip.tsx'

/**
 * Avatars in the chip itself. The last of them is hidden when the header is narrow, so five
 * collaborators show as three avatars in a wide header and two in a narrow one.
 */
const HEADS = 3
/**
 * Watchers who get their own row in the popover. Editors have no such limit, because their rows
 * are the way to jump to their carets.
 */
const LISTED_VIEWERS = 6
/**
 * Names written out in the line below the watcher rows. With 11 watchers, 6 get rows, 5 remain,
 * and 3 of those are named, followed by '...'. With 9 watchers the 3 remaining are all named and
 * the dots are left out.
 */
const NAMED_REST = 3

interface IssuePresenceHeaderChipProps {
  /** The other users and agents who have the issue's description open. */
  collaborators: readonly DocCollaborator[]
  /** Returns the heading above a collaborator's caret. */
  locate: (key: number) => string | undefined
  /** Calls the listener whenever a caret moves. Returns a function that stops this. */
  watchCarets: (listener: () => void) => () => void
  /** Called to scroll to a collaborator's caret. */
  onJump: (collaborator: DocCollaborator) => void
}

/** Shows who else has the issue's description open, and in which section they are writing. */
export function IssuePresenceHeaderChip({ collaborators, locate, watchCarets, onJump }: IssuePresenceHeaderChipProps) {
  const { t } = useT('issues')
  const [open, setOpen] = useState(false)
  // The counter's value is never read. Increasing it makes React render again, which calls
  // `locate` again for the editors' rows.
  const [, redraw] = useReducer((count: number) => count + 1, 0)
  useEffect(() => {
    // A closed popover shows no sections, so caret movements need not cause renders then.
    if (!open) return undefined
    // Carets can move many times between two paints, so the redraw goes through `onceAFrame`
    // instead of running directly in the caret listener.
    const frame = onceAFrame(redraw)
    const stop = watchCarets(frame.ask)
    // Runs when the popover closes, when `watchCarets` changes and on unmount. The listener is
    // removed first so that no caret movement can ask for another frame after the cancel. A caller
    // that passes a new `watchCarets` function on each render causes a new subscription each time.
    return () => {
      stop()
      frame.cancel()
    }
  }, [open, watchCarets])
  // Must stay below the hooks, since React needs them to run in the same order on every render,
  // including those without collaborators.
  if (collaborators.length === 0) return null

  // The two filters use opposite conditions, so a collaborator lands in exactly one group and
  // keeps the given order within it.
  const editors = collaborators.filter(({ editing }) => editing)
  const watchers = collaborators.filter(({ editing }) => !editing)
  // Counts all collaborators, not just the visible avatars. It is also the trigger's accessible
  // name, which therefore stays complete when a narrow header shows the bare number.
  const label = t(($) => $.presence.viewing, { count: collaborators.length })
  const rest = watchers.slice(LISTED_VIEWERS)
  return (
    <Popover open={open} onOpenChange={(next) => setOpen(next)}>
      <PopoverTrigger
        {...CHIP_HOVER}
        aria-label={label}
        className={cn(chipClass, 'text-muted-foreground hover:bg-accent')}
      >
        <span className="flex [&>:not(:first-child)]:-ml-1.5">
          {[...editors, ...watchers].slice(0, HEADS).map((one, index) => (
            <PresenceAvatar
              key={one.key}
              collaborator={one}
              className={cn(index === HEADS - 1 && '@max-[40rem]/issue-header:hidden')}
            />
          ))}
        </span>
        <span className="truncate @max-[40rem]/issue-header:hidden">{label}</span>
        <span className="hidden tabular-nums @max-[40rem]/issue-header:inline">{collaborators.length}</span>
      </PopoverTrigger>
      <PopoverContent align="end" className="w-72 gap-2 overflow-y-auto p-2">
        {editors.length > 0 && (
          <PresenceGroup title={t(($) => $.presence.editing)} count={editors.length}>
            {editors.map((one) => {
              // Looked up on each render and not stored, so a redraw picks up the new heading.
              // Without a heading the row shows just the avatar and the name.
              const section = locate(one.key)
              return (
                <button
                  key={one.key}
                  type="button"
                  className={cn(rowClass, 'focus-inset text-left hover:bg-surface-hover')}
                  onClick={() => {
                    // Closing also ends the caret subscription, through the cleanup of the effect
                    // above.
                    setOpen(false)
                    onJump(one)
                  }}
                >
                  <PresenceAvatar collaborator={one} />
                  <span className="truncate">{one.name}</span>
                  {section && (
                    <span className="min-w-0 flex-1 truncate text-caption text-muted-foreground">
                      {t(($) => $.presence.where, { section })}
                    </span>
                  )}
                </button>
              )
            })}
          </PresenceGroup>
        )}
        {watchers.length > 0 && (
          <PresenceGroup title={t(($) => $.presence.watching)} count={watchers.length}>
            {watchers.slice(0, LISTED_VIEWERS).map((one) => (
              <div key={one.key} className={rowClass}>
                <PresenceAvatar collaborator={one} />
                <span className="truncate">{one.name}</span>
              </div>
            ))}
            {rest.length > 0 && (
              <p className="px-2 py-1 text-caption text-muted-foreground">
                {t(($) => $.presence.more, {
                  count: rest.length,
                  names:
                    rest
                      .slice(0, NAMED_REST)
                      .map(({ name }) => name)
                      .join(t(($) => $.presence.name_separator)) + (rest.length > NAMED_REST ? '...' : ''),
                })}
              </p>
            )}
          </PresenceGroup>
        )}
        {editors.length > 0 && (
          <p className="border-t border-border px-2 pt-2 text-caption text-faint-foreground">
            {t(($) => $.presence.jump_hint)}
          </p>
        )}
      </PopoverContent>
    </Popover>
  )
}

/**
 * Shared by the editors' buttons and the watchers' plain rows, so that both groups line up.
 */
const rowClass = 'flex h-8 w-full items-center gap-2 rounded-sm px-2 text-label font-normal'

/**
 * The count is passed separately because the children can be fewer: with 11 watchers the heading
 * says 11 above 6 rows and a summary line.
 */
const PresenceGroup = ({ title, count, children }: { title: string; count: number; children: ReactNode }) => (
  <section>
    <h3 className="px-2 py-1 text-caption font-medium text-faint-foreground">
      {title} · {count}
    </h3>
    {children}
  </section>
)

interface PresenceAvatarProps {
  collaborator: DocCollaborator
  /**
   * Merged last, which lets the chip hide its third avatar in a narrow header.
   */
  className?: string | undefined
}

/** The avatar of a collaborator. While they are editing, it has a ring in the colour of their caret. */
const PresenceAvatar = ({ collaborator: { kind, id, name, color, editing }, className }: PresenceAvatarProps) => (
  <span
    style={{ '--caret': editing ? color : 'var(--page-canvas)' } as CSSProperties}
    className={cn(
      'inline-flex flex-none ring-2 ring-(--caret)',
      kind === 'agent' ? 'rounded-avatar-agent' : 'rounded-avatar',
      className,
    )}
  >
    <ActorMark actorType={kind} actorId={id} name={name} size="sm" />
  </span>
)
