/*
 * Builds a filterable list on Base UI's autocomplete, with filtering done here instead of by Base
 * UI. `Command` holds the query and shares it through context; typing in the input updates it, and
 * each item then decides for itself whether to render. Shown items register themselves, and their
 * count controls the automatic highlight. The empty message and the groups follow the rendered
 * options through CSS alone, so they need no state.
 */
import { Autocomplete as Base } from '@base-ui/react/autocomplete'
import { cn } from '@quorvel/core/lib/cn.ts'
import { Check, Search } from 'lucide-react'
import {
  createContext,
  use,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  type ComponentProps,
  type ReactNode,
} from 'react'
import { menuCaption, menuRow } from '../lib/menu-styles.ts'
import type { PlainClass } from '../lib/plain-class.ts'
import { Dialog, DialogContent, DialogDescription, DialogTitle, type DialogContentProps } from './dialog.tsx'
import { InputGroup, InputGroupAddon, InputGroupInput } from './input-group.tsx'

interface CommandState {
  query: string
  setQuery: (query: string) => void
  /** Sets the callback for changes of the query. */
  listen: (listener: ((query: string) => void) | undefined) => void
  shows: (value: string | undefined) => boolean
  /** Registers an item. Returns a function that removes it. */
  addItem: () => () => void
}
const CommandContext = createContext<CommandState | undefined>(undefined)

/**
 * Throws instead of returning undefined, so a misplaced input or item fails at once with a clear
 * message.
 */
function useCommand(): CommandState {
  const state = use(CommandContext)
  if (!state) throw new Error('This part of a command list stands outside <Command>.')
  return state
}

/**
 * Ignores case and spaces around the query: for `Archive` and ` arc `, it looks for `arc` in
 * `archive` and returns 1. A query of spaces alone is trimmed to an empty string, which every
 * value contains.
 */
const includes = (value: string, query: string): number =>
  Number(value.toLocaleLowerCase().includes(query.trim().toLocaleLowerCase()))

export interface CommandProps extends Omit<ComponentProps<'div'>, 'children'> {
  /** Pass false if the caller filters the results itself. */
  shouldFilter?: boolean
  /** Receives an item's `value` and the query. A result above 0 shows the item. */
  filter?: (value: string, query: string) => number
  children?: ReactNode
}

/** A searchable list. The input keeps the focus while the arrow keys move through the list. */
export function Command({ shouldFilter = true, filter = includes, className, children, ...props }: CommandProps) {
  const [query, setQuery] = useState('')
  const [itemCount, setItemCount] = useState(0)
  // A ref, because a new listener must not render the list again.
  const listener = useRef<(query: string) => void>(undefined)
  const state = useMemo<CommandState>(
    () => ({
      query,
      setQuery,
      listen: (next) => {
        listener.current = next
      },
      // The updates use a function because many items can register or leave in one commit, and
      // each must build on the previous count. When the query changes, `addItem` is a new
      // function, so items that stay visible leave and register again, which cancels out to the
      // same count.
      addItem: () => {
        setItemCount((count) => count + 1)
        return () => setItemCount((count) => count - 1)
      },
      // An empty query shows every item without calling `filter`. An item without a `value` is
      // compared as an empty string, so with the default filter it disappears once letters are
      // typed.
      shows: (value) => !shouldFilter || !query || filter(value ?? '', query) > 0,
    }),
    [query, shouldFilter, filter],
  )
  return (
    <Base.Root
      inline
      open
      mode="none"
      // Base UI only highlights the first item when this prop changes, not when results are added to an empty list.
      autoHighlight={itemCount > 0 && 'always'}
      keepHighlight
      value={query}
      onValueChange={(next, details) => {
        // Selecting an item only calls its handler. By default, Base UI would also copy its text to the input.
        if (details.reason !== 'input-change') details.cancel()
        else {
          // The state and the listener are updated in the same event, so a caller that stores the
          // query in its own state gets both changes in one render.
          setQuery(next)
          listener.current?.(next)
        }
      }}
    >
      <CommandContext value={state}>
        <div
          data-slot="command"
          className={cn('flex min-h-0 w-full flex-col overflow-hidden text-popover-foreground', className)}
          {...props}
        >
          {children}
        </div>
      </CommandContext>
    </Base.Root>
  )
}

export interface CommandInputProps extends PlainClass<Omit<Base.Input.Props, 'value' | 'onChange'>> {
  value?: string
  onValueChange?: (query: string) => void
}

export function CommandInput({ value, onValueChange, className, onKeyDown, ...props }: CommandInputProps) {
  const { query, setQuery, listen } = useCommand()
  // Runs after every render, as it has no dependency list, so the latest `onValueChange` is the
  // one that gets called. It also makes a given `value` win: if the user types `ab` while the
  // caller keeps `a`, the query goes back to `a` before the browser paints. Such a correction
  // doesn't call `onValueChange`.
  useLayoutEffect(() => {
    listen(onValueChange)
    if (value !== undefined && value !== query) setQuery(value)
  })
  return (
    <div data-slot="command-input-wrapper" className="p-1">
      <InputGroup className="h-8">
        <InputGroupAddon>
          <Search className="opacity-50" />
        </InputGroupAddon>
        <Base.Input
          render={<InputGroupInput />}
          className={cn('text-body', className)}
          onKeyDown={(event) => {
            // Home and End are kept from Base UI's handler and left to the text field, where they
            // move the caret. The caller's handler still runs.
            if (event.key === 'Home' || event.key === 'End') event.preventBaseUIHandler()
            onKeyDown?.(event)
          }}
          {...props}
        />
      </InputGroup>
    </div>
  )
}

export function CommandList({ className, ...props }: PlainClass<Base.List.Props>) {
  return (
    <Base.List
      data-slot="command-list"
      className={cn(
        'group/command-list max-h-72 scroll-py-1 overflow-x-hidden overflow-y-auto overscroll-contain p-1 outline-none',
        className,
      )}
      {...props}
    />
  )
}

/** Shown if the list has no items. */
export function CommandEmpty({ className, ...props }: ComponentProps<'div'>) {
  // Hidden as soon as the enclosing `CommandList` contains an element with the role `option`. It
  // has to stand inside that list, because the selector looks for the named group among its
  // ancestors.
  return (
    <div
      data-slot="command-empty"
      className={cn(
        'py-6 text-center text-label font-normal text-muted-foreground group-has-[[role=option]]/command-list:hidden',
        className,
      )}
      {...props}
    />
  )
}

export interface CommandGroupProps extends PlainClass<Base.Group.Props> {
  heading?: ReactNode
}

export function CommandGroup({ heading, className, children, ...props }: CommandGroupProps) {
  // A group without visible options is hidden by CSS, not unmounted. Its items must stay mounted
  // to compare themselves with the next query and come back.
  return (
    <Base.Group data-slot="command-group" className={cn('not-has-[[role=option]]:hidden', className)} {...props}>
      {heading && <Base.GroupLabel className={menuCaption}>{heading}</Base.GroupLabel>}
      {children}
    </Base.Group>
  )
}

export interface CommandItemProps extends Omit<PlainClass<Base.Item.Props>, 'value' | 'onSelect'> {
  /** The text that the query is compared with. */
  value?: string
  onSelect?: (value: string) => void
  /** True shows a check mark at the end. */
  'data-checked'?: boolean
}

/**
 * The check mark is rendered even when unchecked, only transparent, so its space is reserved and
 * the row doesn't shift when it appears.
 */
export function CommandItem({ value, onSelect, className, children, onClick, ...props }: CommandItemProps) {
  const { shows, addItem } = useCommand()
  const isShown = shows(value)
  // Only a shown item counts. The cleanup takes it off the count when it is filtered out or
  // unmounted. As a hook, this must stay above the early return.
  useLayoutEffect(() => (isShown ? addItem() : undefined), [isShown, addItem])
  if (!isShown) return null
  return (
    <Base.Item
      data-slot="command-item"
      value={value}
      className={cn(
        menuRow,
        'group/command-item data-highlighted:bg-muted data-highlighted:text-foreground in-data-[slot=dialog-content]:rounded-lg',
        className,
      )}
      onClick={(event) => {
        // The caller's `onClick` runs first and can stop `onSelect` with `preventDefault()`.
        // Without a `value`, `onSelect` receives an empty string.
        onClick?.(event)
        if (!event.defaultPrevented) onSelect?.(value ?? '')
      }}
      {...props}
    >
      {children}
      <Check className="ml-auto opacity-0 group-data-[checked=true]/command-item:opacity-100" />
    </Base.Item>
  )
}

export interface CommandDialogProps extends ComponentProps<typeof Dialog> {
  title: string
  description?: string
  className?: string
  initialFocus?: DialogContentProps['initialFocus']
  children?: ReactNode
}

/** A command list in a dialog near the top of the window. */
export function CommandDialog({ title, description, className, initialFocus, children, ...props }: CommandDialogProps) {
  // Adds no `Command` of its own. An input or item among the children needs one around it, or
  // `useCommand` throws.
  return (
    <Dialog {...props}>
      <DialogContent
        showCloseButton={false}
        initialFocus={initialFocus}
        className={cn('top-[18%] translate-y-0 gap-0 p-0 sm:max-w-xl', className)}
      >
        <div className="flex flex-col gap-0.5 px-3 pt-3 pb-1">
          <DialogTitle className="text-label">{title}</DialogTitle>
          {description && <DialogDescription className="text-caption">{description}</DialogDescription>}
        </div>
        {children}
      </DialogContent>
    </Dialog>
  )
}
