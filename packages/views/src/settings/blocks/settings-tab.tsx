/*
 * Lays out a tab in one of two ways, depending on whether a settings header is provided through
 * the context. With one, `HeaderSlots` renders the heading's parts through portals into elements
 * that the page owns, and only the content stays in place. Without one, the tab draws its own
 * title line and page margins.
 */
import { ChevronRight } from 'lucide-react'
import { use, useEffect, type ReactNode } from 'react'
import { createPortal } from 'react-dom'
import { SettingsHeaderContext, type SettingsHeader } from './settings-header-context.ts'
import { SettingsScopeBadge, type SettingsScope } from './settings-scope-badge.tsx'
import { SettingsTitleLine } from './settings-title-line.tsx'

interface SettingsTabProps {
  /**
   * On the settings page, this is only rendered in a detail view, after the page's name.
   */
  title: string
  description?: ReactNode
  scope?: SettingsScope
  /** Buttons that apply to the whole tab. */
  actions?: ReactNode
  /** Leads back from a detail view. Only for use outside the settings page, whose header has its own breadcrumb. */
  breadcrumb?: ReactNode
  children: ReactNode
}

/** The layout of a settings tab. On the settings page, the title, scope and actions are shown in the page's header. */
export function SettingsTab({ description, children, ...heading }: SettingsTabProps) {
  const header = use(SettingsHeaderContext)
  const content = (
    <>
      {description && <p className="mt-2 max-w-xl text-pretty text-muted-foreground">{description}</p>}
      {children}
    </>
  )
  if (header)
    return (
      <>
        <HeaderSlots header={header} {...heading} />
        {content}
      </>
    )
  const { title, scope, actions, breadcrumb } = heading
  return (
    <div className="mx-auto w-full max-w-188 px-10 pt-10 pb-16">
      {breadcrumb && <div className="mb-2 text-label text-muted-foreground">{breadcrumb}</div>}
      <SettingsTitleLine title={title} meta={scope && <SettingsScopeBadge scope={scope} />} actions={actions} />
      {content}
    </div>
  )
}

type HeaderSlotsProps = Omit<SettingsTabProps, 'description' | 'children'> & { header: SettingsHeader }

function HeaderSlots({ header, title, scope, actions, breadcrumb }: HeaderSlotsProps) {
  // The slot is renamed because `actions` already stands for the tab's buttons.
  const { trail, meta, actions: actionSlot, onDetailChange } = header
  // Callers can write `isOpen && <a>`, so `false` means no detail view, just like a missing value.
  const isDetail = breadcrumb !== undefined && breadcrumb !== null && breadcrumb !== false
  // Tells the page that a detail view is open. The cleanup takes this back when the breadcrumb
  // goes away or the tab unmounts. `onDetailChange` should stay the same function between renders,
  // or each change of it reports false and then true again.
  useEffect(() => {
    if (!isDetail) return undefined
    onDetailChange?.(true)
    return () => onDetailChange?.(false)
  }, [isDetail, onDetailChange])
  // A slot can be missing or null, for example before its element is mounted. `createPortal`
  // throws without an element, so that part is left out until the context provides one.
  return (
    <>
      {isDetail &&
        trail &&
        createPortal(
          <>
            <ChevronRight size={18} aria-hidden className="flex-none text-faint-foreground" />
            <span aria-current="page" className="truncate">
              {title}
            </span>
          </>,
          trail,
        )}
      {scope && meta && createPortal(<SettingsScopeBadge scope={scope} />, meta)}
      {actions && actionSlot && createPortal(actions, actionSlot)}
    </>
  )
}
