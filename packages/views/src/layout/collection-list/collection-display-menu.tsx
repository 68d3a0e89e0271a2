/*
 * Builds a popover in which the user changes a collection's grouping, sorting and visible columns.
 * It holds none of that state: the current values come in as props and every choice goes out
 * through a callback, so a change shows only once the parent renders again with new values. The
 * column definitions decide what is offered: those with a sort key feed the sort dropdown, and
 * hideable ones get a switch. Grouping and sorting share one captioned dropdown component, and a
 * section without its data is left out.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuRadioOptions,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { Label } from '@quorvel/ui/components/label.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { ArrowDown, ArrowUp, ChevronDown, type LucideIcon } from 'lucide-react'
import { useId, type ReactNode } from 'react'
import { CollectionDisplayButton } from './collection-header-buttons.tsx'
import type { CollectionColumn, CollectionSort } from './collection-types.ts'

/**
 * `value` should equal the value of one of the options. If none matches, the button shows the raw
 * value instead of a label.
 */
export interface CollectionGrouping<Value extends string = string> {
  value: Value
  options: readonly { value: Value; label: string }[]
  onChange: (value: Value) => void
}

export interface CollectionDisplayMenuProps<Row, Grouping extends string> {
  /**
   * Order matters: the first column never gets a switch.
   */
  columns: readonly CollectionColumn<Row>[]
  /**
   * Keys of the columns that are switched off. A key that is not listed counts as visible.
   */
  hiddenColumns?: readonly string[]
  /**
   * Gets the key but not the new state, so the parent has to flip it. Without this callback the
   * column section is absent.
   */
  onToggleColumn?: (key: string) => void
  sort?: CollectionSort
  showColumns?: boolean
  /** Content at the top of the menu, such as a layout switch. */
  extra?: ReactNode
  grouping?: CollectionGrouping<Grouping>
  triggerIcon?: LucideIcon
}

/** Menu for a list's grouping, sorting and visible columns. The options are derived from the column definitions. */
export function CollectionDisplayMenu<Row, Grouping extends string = string>({
  columns,
  hiddenColumns = [],
  onToggleColumn,
  sort,
  showColumns = true,
  extra,
  grouping,
  triggerIcon,
}: CollectionDisplayMenuProps<Row, Grouping>) {
  const { t } = useT('layout')
  // The option value is the `sortKey`, not the column's `key`, because it is compared with
  // `sort.field`. A column that lacks a sort key or a header yields an empty array, which
  // `flatMap` drops.
  const sortOptions = columns.flatMap(({ sortKey, header }) =>
    sortKey !== undefined && header ? [{ value: sortKey, label: header }] : [],
  )
  // The slice comes before the filter, so the first column is left out by its position, even if it
  // is marked as hideable.
  const toggles =
    showColumns && onToggleColumn ? columns.slice(1).filter(({ hideable, header }) => hideable && header) : []
  const isAscending = sort?.direction === 'asc'
  // Picking a field calls `onFieldChange` if the sort has one, otherwise `onToggle`, which header
  // clicks use too. The direction button sends the opposite of the current direction: 'asc' sends
  // 'desc'. Padding and dividers apply to direct children of the content, so each section must
  // stay a single element.
  return (
    <Popover>
      <PopoverTrigger render={<CollectionDisplayButton icon={triggerIcon} />} />
      <PopoverContent
        align="end"
        className="w-auto max-w-96 min-w-64 gap-0 [&>:not(:last-child)]:border-b overflow-y-auto p-0 [&>*]:p-3"
      >
        {extra && <div>{extra}</div>}
        {grouping && <Choice caption={t(($) => $.collection.group_by)} {...grouping} />}
        {sort && sortOptions.length > 0 && (
          <Choice
            caption={t(($) => $.collection.sort_by)}
            value={sort.field}
            options={sortOptions}
            onChange={sort.onFieldChange ?? sort.onToggle}
          >
            {sort.onDirectionChange && (
              <IconButton
                label={isAscending ? t(($) => $.collection.direction_asc) : t(($) => $.collection.direction_desc)}
                variant="outline"
                onClick={() => sort.onDirectionChange?.(isAscending ? 'desc' : 'asc')}
              >
                {isAscending ? <ArrowUp /> : <ArrowDown />}
              </IconButton>
            )}
          </Choice>
        )}
        {toggles.length > 0 && (
          <div className="flex flex-col gap-1">
            <p className="mb-1 text-caption font-medium text-faint-foreground">
              {t(($) => $.collection.section_columns)}
            </p>
            {toggles.map(({ key, header }) => (
              <Label key={key} className="h-7 justify-between font-normal">
                {header}
                <Switch
                  size="sm"
                  checked={!hiddenColumns.includes(key)}
                  onCheckedChange={() => onToggleColumn?.(key)}
                />
              </Label>
            ))}
          </div>
        )}
      </PopoverContent>
    </Popover>
  )
}

interface ChoiceProps<Value extends string> {
  caption: string
  value: Value
  /**
   * Labels may be any node here, because sort options take theirs from the column headers.
   */
  options: readonly { value: Value; label: ReactNode }[]
  onChange: (value: Value) => void
  /** Content beside the button. */
  children?: ReactNode
}

function Choice<Value extends string>({ caption, value, options, onChange, children }: ChoiceProps<Value>) {
  // The button is labelled by its caption and by itself, so a screen reader announces both the
  // setting and its current value. `useId` keeps the ids distinct when two choices are shown
  // together.
  const captionId = useId()
  const buttonId = useId()
  return (
    <div className="flex items-center gap-2">
      <span id={captionId} className="mr-auto text-label font-normal text-muted-foreground">
        {caption}
      </span>
      <DropdownMenu>
        <DropdownMenuTrigger
          id={buttonId}
          aria-labelledby={`${captionId} ${buttonId}`}
          render={<Button variant="outline" size="sm" className="min-w-0 flex-initial" />}
        >
          <span className="truncate">{options.find((option) => option.value === value)?.label ?? value}</span>
          <ChevronDown size={14} />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end" className="min-w-40">
          <DropdownMenuRadioOptions value={value} options={options} onChange={onChange} />
        </DropdownMenuContent>
      </DropdownMenu>
      {children}
    </div>
  )
}
