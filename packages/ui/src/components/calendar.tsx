import { cn } from '@quorvel/core/lib/cn.ts'
import { useLocale } from '@quorvel/core/lib/use-t.ts'
import { ChevronDown, ChevronLeft, ChevronRight, ChevronUp } from 'lucide-react'
import { useEffect, useRef } from 'react'
import { DayPicker, useDayPicker, type DayButtonProps, type DayPickerProps } from 'react-day-picker'
import { enUS, es, fr, ja, ko, ru, zhCN, zhTW } from 'react-day-picker/locale'
import { Button, buttonVariants } from './button.tsx'

const locales = { en: enUS, es, fr, ja, ko, ru, 'zh-Hans': zhCN, 'zh-Hant': zhTW }
const chevrons = { left: ChevronLeft, right: ChevronRight, up: ChevronUp, down: ChevronDown }

const pager = cn(buttonVariants({ variant: 'ghost', size: 'icon-sm' }), 'aria-disabled:opacity-50')

export type CalendarProps = DayPickerProps

/** A date picker. Use `LazyCalendar` instead, which loads this component on first use. */
export function Calendar({ className, classNames, components, showOutsideDays = true, ...props }: CalendarProps) {
  const locale = locales[useLocale() as keyof typeof locales] ?? enUS
  return (
    <DayPicker
      data-slot="calendar"
      locale={locale}
      showOutsideDays={showOutsideDays}
      className={cn('w-fit p-3 [--cell-size:--spacing(8)]', className)}
      classNames={{
        months: 'relative flex flex-col gap-4 sm:flex-row',
        month: 'flex w-full flex-col gap-3',
        nav: 'absolute inset-x-0 top-0 flex h-(--cell-size) items-center justify-between',
        button_previous: pager,
        button_next: pager,
        month_caption: 'flex h-(--cell-size) items-center justify-center px-(--cell-size) text-label',
        dropdowns: 'flex items-center gap-1.5 text-label',
        dropdown_root: 'relative rounded-button-sm has-focus-visible:outline-2 has-focus-visible:outline-ring',
        dropdown: 'absolute inset-0 z-10 opacity-0',
        caption_label: 'flex items-center gap-1 first-letter:uppercase [&>svg]:size-3.5 [&>svg]:text-muted-foreground',
        month_grid: 'border-collapse',
        weekdays: 'flex',
        weekday: 'w-(--cell-size) flex-1 py-1 text-micro text-faint-foreground',
        week: 'mt-0.5 flex w-full',
        day: 'relative aspect-square flex-1 p-0 text-center select-none',
        range_start: 'rounded-l-button bg-muted',
        range_end: 'rounded-r-button bg-muted',
        disabled: 'opacity-50',
        hidden: 'invisible',
        ...classNames,
      }}
      components={{
        Chevron: ({ orientation = 'right', size: _size, disabled: _disabled, ...marks }) => {
          const Icon = chevrons[orientation]
          return <Icon {...marks} />
        },
        DayButton: CalendarDayButton,
        ...components,
      }}
      {...props}
    />
  )
}

export function CalendarDayButton({
  day,
  modifiers,
  locale,
  className,
  ...props
}: DayButtonProps & { locale?: { code?: string } }) {
  const element = useRef<HTMLButtonElement>(null)
  const { dayPickerProps } = useDayPicker()
  const focused = modifiers['focused'] === true
  // The date picker only stores which day has the focus, so the DOM focus must be set here.
  useEffect(() => {
    if (focused) element.current?.focus()
  }, [focused])
  const inRange = modifiers['range_start'] || modifiers['range_end'] || modifiers['range_middle']
  const isChosen = modifiers['selected'] && !modifiers['range_middle']
  return (
    <Button
      ref={element}
      variant={isChosen ? 'default' : 'ghost'}
      size="icon"
      data-day={day.date.toLocaleDateString((locale ?? dayPickerProps.locale)?.code)}
      data-selected-single={Boolean(modifiers['selected'] && !inRange)}
      data-range-start={modifiers['range_start']}
      data-range-end={modifiers['range_end']}
      data-range-middle={modifiers['range_middle']}
      className={cn(
        'aspect-square size-auto w-full min-w-(--cell-size) flex-col gap-0.5 font-normal tabular-nums',
        'focus-visible:relative focus-visible:z-10 [&>span]:text-micro [&>span]:opacity-70',
        !isChosen &&
          (modifiers['today'] ? 'text-brand' : modifiers['outside'] ? 'text-faint-foreground' : 'text-foreground'),
        'data-[range-middle=true]:rounded-none data-[range-middle=true]:bg-muted',
        className,
      )}
      {...props}
    />
  )
}
