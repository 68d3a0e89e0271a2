import { cn } from '@quorvel/core/lib/cn.ts'
import type { MouseEvent, ReactNode } from 'react'
import { SETTINGS_ANCHOR_ATTR } from './settings-anchor.ts'

/** The available widths for a row's control. */
export const SETTINGS_CONTROL_WIDTHS = {
  text: '@md:w-80 [&>*]:w-full',
  select: '@md:w-50 [&>*]:w-full',
  'select-wide': '@md:w-72 [&>*]:w-full',
  none: '@md:w-auto',
} as const

interface SettingsRowProps {
  label: ReactNode
  description?: ReactNode
  /** The width of the control. If set, the control moves below the label when the row is narrow. */
  size?: keyof typeof SETTINGS_CONTROL_WIDTHS
  /** "start" aligns the control with the label instead of centring it. Use it for rows with a long description. */
  align?: 'center' | 'start'
  anchor?: string
  /** The control that changes the setting. */
  children: ReactNode
}

function focusTextField({ currentTarget }: MouseEvent) {
  const row = currentTarget.parentElement?.parentElement
  row?.querySelector<HTMLElement>(':is(input, textarea):read-write:not([aria-hidden=true])')?.focus()
}

/** A press on the label focuses the text field beside or below it, if there is one. */
export const SettingsRowLabel = ({ label, description }: Pick<SettingsRowProps, 'label' | 'description'>) => (
  <div className="min-w-0 flex-1">
    <div role="presentation" className="text-body font-medium" onClick={focusTextField}>
      {label}
    </div>
    {description && <div className="mt-0.5 text-caption text-pretty text-muted-foreground">{description}</div>}
  </div>
)

/** A row for one setting. The settings page briefly sets `data-flash` on it when a link leads to it. */
export const SettingsRow = ({ label, description, size, align = 'center', anchor, children }: SettingsRowProps) => (
  <div
    {...{ [SETTINGS_ANCHOR_ATTR]: anchor }}
    className="@container scroll-mt-4 transition-[background-color] duration-700 data-[flash=true]:bg-surface-selected"
  >
    <div
      data-align={align}
      className={cn(
        'flex min-h-14 gap-4 py-2.5 pr-3 pl-4',
        size
          ? 'flex-col gap-2 @md:flex-row @md:items-center @md:gap-4 @md:data-[align=start]:items-start'
          : 'items-center data-[align=start]:items-start',
      )}
    >
      <SettingsRowLabel label={label} description={description} />
      <div
        className={cn(
          'flex flex-none items-center',
          size ? cn('w-full @md:max-w-[56%]', SETTINGS_CONTROL_WIDTHS[size]) : 'max-w-[56%]',
        )}
      >
        {children}
      </div>
    </div>
  </div>
)
