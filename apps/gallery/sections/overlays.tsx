/*
 * Lays out triggers for the overlay components side by side: dropdown and context menus, popover,
 * hover card, dialog, side sheet and toasts, plus a command list that is shown in place. Overlays
 * arranges them and takes its text from the words hook. The menu entries are written once and
 * receive the parts of the surrounding menu as props, which lets two kinds of menu share them.
 * State sits in the small helper components, so ticking a filter value or opening the dialog does
 * not re-render the whole section.
 */
import { CountBadge, FILTER_ITEM_CLASS, HoverCheck } from '@quorvel/ui/components/filter-menu-item.tsx'
import { LazyCalendar } from '@quorvel/ui/components/lazy-calendar.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  Command,
  CommandEmpty,
  CommandGroup,
  CommandInput,
  CommandItem,
  CommandList,
} from '@quorvel/ui/components/command.tsx'
import {
  ContextMenu,
  ContextMenuContent,
  ContextMenuTrigger,
  contextPrimitives,
} from '@quorvel/ui/components/context-menu.tsx'
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  DialogTrigger,
} from '@quorvel/ui/components/dialog.tsx'
import {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuTrigger,
  dropdownPrimitives,
  type MenuPrimitives,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { HoverCard, HoverCardContent, HoverCardTrigger } from '@quorvel/ui/components/hover-card.tsx'
import { Kbd } from '@quorvel/ui/components/kbd.tsx'
import { Label } from '@quorvel/ui/components/label.tsx'
import { Popover, PopoverContent, PopoverTitle, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { Textarea } from '@quorvel/ui/components/textarea.tsx'
import { Archive, CalendarDays, CircleDot, CircleUserRound, GitBranch, Trash } from 'lucide-react'
import { useId, useState } from 'react'
import { toast } from 'sonner'
import { useWords } from '../settings.ts'
import { SideSheet } from './side-sheet.tsx'

/**
 * The first dropdown and the context menu both render Actions, each spreading its own set of
 * primitives into it. The second dropdown mixes two styles of control: its checkbox and radio
 * items start from default values and manage themselves, whereas the FilterValue rows are driven
 * by React state.
 */
export function Overlays() {
  const words = useWords()
  // This is a plain function that returns an element, and it is called as trigger('Menu') rather
  // than used as a tag. The render props receive a finished button that way. Used as a component,
  // it would be a new component type on each render of Overlays, and React would remount the
  // button each time.
  const trigger = (label: string) => <Button variant="outline">{label}</Button>
  // JavaScript months count from zero, so the month 11 given to the calendar is December. In the
  // command list, value is set explicitly to the word, and onSelect shows the value it receives as
  // a toast. Only the first status entry, at index 0, is marked as checked. The words also act as
  // React keys, so the entries within one group need different texts.
  return (
    <div className="flex flex-wrap items-start gap-3">
      <DropdownMenu>
        <DropdownMenuTrigger render={trigger('Menu')} />
        <DropdownMenuContent className="w-58">
          <DropdownMenuGroup>
            <DropdownMenuLabel>LRK-479</DropdownMenuLabel>
            <Actions {...dropdownPrimitives} />
          </DropdownMenuGroup>
        </DropdownMenuContent>
      </DropdownMenu>
      <DropdownMenu>
        <DropdownMenuTrigger render={trigger('Choices')} />
        <DropdownMenuContent>
          <DropdownMenuCheckboxItem defaultChecked>{words.status}</DropdownMenuCheckboxItem>
          <DropdownMenuCheckboxItem>{words.dueDate}</DropdownMenuCheckboxItem>
          <dropdownPrimitives.Separator />
          <DropdownMenuRadioGroup defaultValue="list">
            <DropdownMenuRadioItem value="list">{words.list}</DropdownMenuRadioItem>
            <DropdownMenuRadioItem value="board">{words.board}</DropdownMenuRadioItem>
          </DropdownMenuRadioGroup>
          <dropdownPrimitives.Separator />
          <FilterValue label={words.working} count={3} />
          <FilterValue label={words.queued} count={12} />
        </DropdownMenuContent>
      </DropdownMenu>
      <ContextMenu>
        <ContextMenuTrigger className="flex h-8 items-center rounded-button bg-surface-sunken px-3 text-label">
          Right-click here
        </ContextMenuTrigger>
        <ContextMenuContent className="w-58">
          <Actions {...contextPrimitives} />
        </ContextMenuContent>
      </ContextMenu>
      <Popover>
        <PopoverTrigger render={trigger('Popover')} />
        <PopoverContent className="w-auto">
          <PopoverTitle>{words.dueDate}</PopoverTitle>
          <LazyCalendar mode="single" defaultMonth={new Date(2026, 11)} className="-m-3 mt-0" />
        </PopoverContent>
      </Popover>
      <HoverCard>
        <HoverCardTrigger href="#atlas" className="flex h-8 items-center text-label text-brand">
          Hover card
        </HoverCardTrigger>
        <HoverCardContent>
          <p className="text-title-sm">Atlas</p>
          <p className="text-caption text-muted-foreground">{words.autopilotText}</p>
        </HoverCardContent>
      </HoverCard>
      <HandOver />
      <SideSheet />
      <Button variant="outline" onClick={raiseToasts}>
        Toasts
      </Button>
      <Command className="w-72 rounded-popover border border-surface-border bg-popover">
        <CommandInput aria-label={words.filter} placeholder={words.filter} />
        <CommandList aria-label={words.filter} className="max-h-44">
          <CommandEmpty>{words.none}</CommandEmpty>
          <CommandGroup heading={words.status}>
            {[words.working, words.queued].map((word, index) => (
              <CommandItem key={word} value={word} data-checked={index === 0} onSelect={(value) => toast(value)}>
                {word}
              </CommandItem>
            ))}
          </CommandGroup>
          <CommandGroup heading={words.choose}>
            {[words.list, words.board, words.table].map((word) => (
              <CommandItem key={word} value={word} onSelect={(value) => toast(value)}>
                {word}
              </CommandItem>
            ))}
          </CommandGroup>
        </CommandList>
      </Command>
    </div>
  )

  // A function declaration is hoisted, which is why the button above can refer to it although it
  // stands after the return. Rewritten as a const in this place, it would never be initialised and
  // reading it during render would throw. Each click raises three separate toasts. The id of the
  // loading toast is not kept, so the later error and success calls add toasts instead of
  // replacing it.
  function raiseToasts() {
    toast.loading(words.connecting)
    toast.error(words.notSaved, { description: words.sameMoment, action: { label: words.preview, onClick() {} } })
    toast.success(words.archived, { action: { label: words.undo, onClick() {} } })
  }
}

/**
 * Each instance keeps its own tick, so the two rows of the menu are toggled independently. The
 * count is passed straight to the badge and does not change with the tick.
 */
function FilterValue({ label, count }: { label: string; count: number }) {
  // The state is held here because two elements need the same value: the menu item for its checked
  // state and HoverCheck for the mark it draws. Leaving the item to manage itself would give
  // HoverCheck nothing to follow.
  const [checked, setChecked] = useState(false)
  return (
    <DropdownMenuCheckboxItem checked={checked} onCheckedChange={setChecked} className={FILTER_ITEM_CLASS}>
      <HoverCheck checked={checked} />
      {label}
      <CountBadge count={count} />
    </DropdownMenuCheckboxItem>
  )
}

/** The menu entries that both the dropdown and the context menu show. */
function Actions({ Item, Separator, Sub, SubTrigger, SubContent }: MenuPrimitives) {
  const words = useWords()
  // Builds the key hint at the end of an entry; the automatic left margin pushes it to the far
  // edge of the row. It draws a label and binds no key, so a letter changed here changes the
  // display alone.
  const keys = (key: string) => (
    <Kbd compact className="ml-auto">
      {key}
    </Kbd>
  )
  // Item, Separator and the Sub parts come from the props, so new entries should use these and not
  // import dropdown or context parts directly; otherwise one of the two menus would contain parts
  // of the other kind. The entries show a submenu, a disabled item and a destructive one besides
  // the ordinary items.
  return (
    <>
      <Sub>
        <SubTrigger>
          <CircleDot />
          {words.status}
        </SubTrigger>
        <SubContent>
          <Item>{words.working}</Item>
          <Item>{words.queued}</Item>
        </SubContent>
      </Sub>
      <Item>
        <CircleUserRound />
        {words.assign}
        {keys('A')}
      </Item>
      <Item>
        <CalendarDays />
        {words.dueDate}
        {keys('D')}
      </Item>
      <Item disabled>
        <GitBranch />
        {words.copyBranch}
      </Item>
      <Separator />
      <Item>
        <Archive />
        {words.archive}
        {keys('E')}
      </Item>
      <Item variant="destructive">
        <Trash />
        {words.delete}
      </Item>
    </>
  )
}

/** The dialog asks by itself before it discards entered text. */
function HandOver() {
  const words = useWords()
  // useId gives an id that is unique per mounted instance, so the label keeps pointing at its own
  // textarea even if the dialog is rendered more than once on a page. A fixed string would clash
  // in that case.
  const noteId = useId()
  // Open state is controlled here because the confirm button closes the dialog from its own click
  // handler. The trigger and the cancel button need no handler, since their changes arrive through
  // onOpenChange.
  const [open, setOpen] = useState(false)
  // There are two ways to close from the footer: cancel is a DialogClose and goes through the
  // dialog, while the confirm button calls setOpen(false) directly. The textarea is uncontrolled,
  // so its text is not part of this component's state.
  return (
    <Dialog open={open} onOpenChange={setOpen}>
      <DialogTrigger render={<Button variant="outline">Dialog</Button>} />
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{words.handTitle}</DialogTitle>
          <DialogDescription>{words.handText}</DialogDescription>
        </DialogHeader>
        <div className="flex flex-col gap-1.5">
          <Label htmlFor={noteId}>{words.shouldKnow}</Label>
          <Textarea id={noteId} />
        </div>
        <DialogFooter>
          <DialogClose render={<Button variant="ghost">{words.cancel}</Button>} />
          <Button onClick={() => setOpen(false)}>
            {words.handOver}
            <Kbd>⌘↵</Kbd>
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
