/*
 * Offers the conditions that can wake an agent, as a grouped menu behind a pill. Static tables
 * describe the conditions, and the component renders them in table order, with the custom
 * condition last and apart. The chosen value comes from the caller and goes back through onChange,
 * so nothing is stored here.
 */
import type { WakeupChoice } from '@quorvel/core/issue-wakeups/wakeup-draft.ts'
import { WAKEUP_EVENT_TYPES } from '@quorvel/core/issue-wakeups/wakeup-events.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { PillButton } from '@quorvel/ui/components/pill-button.tsx'
import {
  Bot,
  ChevronDown,
  CircleDashed,
  CircleDot,
  Clock,
  GitPullRequest,
  Link,
  ListChecks,
  MessageSquare,
  RefreshCw,
  Zap,
  type LucideIcon,
} from 'lucide-react'

interface Choice {
  /**
   * The value that goes into the draft. It is separate from the text key, and the two can differ:
   * 'pull_request' is labelled by "cond_pr" and explained by "cond_pr_hint".
   */
  value: WakeupChoice
  icon: LucideIcon
  /** Text key of the label. The hint's key adds "_hint". */
  key: string
}

/**
 * The order here is the order on screen. A group's key serves both as its React key and as the
 * text key of its heading, so it must be unique and have a text.
 */
const groups: readonly { key: string; choices: readonly Choice[] }[] = [
  {
    key: 'group_time',
    choices: [
      { value: 'at', icon: Clock, key: 'cond_at' },
      { value: 'recurring', icon: RefreshCw, key: 'cond_recurring' },
    ],
  },
  {
    key: 'group_collaboration',
    choices: [
      { value: 'reply', icon: MessageSquare, key: 'cond_reply' },
      { value: 'field', icon: CircleDot, key: 'cond_field' },
    ],
  },
  {
    key: 'group_runs',
    choices: [
      { value: 'run_end', icon: Bot, key: 'cond_run_end' },
      { value: 'children', icon: ListChecks, key: 'cond_children' },
    ],
  },
  {
    key: 'group_linked',
    choices: [
      { value: 'pull_request', icon: GitPullRequest, key: 'cond_pr' },
      { value: 'other_issue', icon: Link, key: 'cond_issue' },
    ],
  },
]
/**
 * Kept out of the groups because it is rendered below the separator, without a heading.
 */
const custom: Choice = { value: 'custom', icon: Zap, key: 'cond_custom' }
/**
 * Must include the custom condition. Otherwise the trigger would still ask for a condition after
 * that one was chosen.
 */
const all = [...groups.flatMap(({ choices }) => choices), custom]

interface ConditionMenuProps {
  value: WakeupChoice | null
  onChange: (value: WakeupChoice) => void
}

/** Picks what wakes the agent. */
export function ConditionMenu({ value, onChange }: ConditionMenuProps) {
  const { t } = useT('issues')
  // Null matches no entry. The trigger then shows the dashed circle, the prompt to choose and a
  // coloured border.
  const current = all.find((choice) => choice.value === value)
  const Icon = current?.icon ?? CircleDashed
  const label = (key: string) => t(($) => $.wakeups.create[key])
  // Shared by the grouped entries and the custom one. Each hint gets the number of event types as
  // its count, so a text that mentions it follows the list of types.
  const entry = (choice: Choice) => (
    <DropdownMenuItem key={choice.value} onClick={() => onChange(choice.value)} className="items-start">
      <choice.icon className="mt-0.5" />
      <span className="flex min-w-0 flex-col">
        <span>{label(choice.key)}</span>
        <span className="text-caption text-muted-foreground">
          {t(($) => $.wakeups.create[`${choice.key}_hint`], { count: WAKEUP_EVENT_TYPES.length })}
        </span>
      </span>
    </DropdownMenuItem>
  )
  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={<PillButton className={current ? 'text-foreground' : 'border-brand/60'} />}>
        <Icon size={14} aria-hidden className="flex-none" />
        <span className="truncate">{current ? label(current.key) : label('choose_condition')}</span>
        <ChevronDown size={12} aria-hidden className="flex-none text-faint-foreground" />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="start" className="w-72">
        {groups.map((group) => (
          <DropdownMenuGroup key={group.key}>
            <DropdownMenuLabel>{label(group.key)}</DropdownMenuLabel>
            {group.choices.map(entry)}
          </DropdownMenuGroup>
        ))}
        <DropdownMenuSeparator />
        {entry(custom)}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
