import { useId, type ReactNode } from 'react'
import { SETTINGS_ANCHOR_ATTR } from './settings-anchor.ts'
import { SettingsScopeBadge, type SettingsScope } from './settings-scope-badge.tsx'

interface SettingsSectionProps {
  title?: string
  description?: ReactNode
  scope?: SettingsScope
  /** A button or other control at the end of the section's header. */
  action?: ReactNode
  anchor?: string
  children: ReactNode
}

/** A titled group of settings, usually with a `SettingsCard` inside. Flashes like a `SettingsRow` when a link leads to it. */
export function SettingsSection({ title, description, scope, action, anchor, children }: SettingsSectionProps) {
  const id = useId()
  return (
    <section
      aria-labelledby={title ? id : undefined}
      {...{ [SETTINGS_ANCHOR_ATTR]: anchor }}
      className="mt-7 scroll-mt-4 rounded-card transition-[background-color,box-shadow] duration-700 data-[flash=true]:bg-surface-selected data-[flash=true]:shadow-[0_0_0_8px_var(--surface-selected)]"
    >
      {(title || description || action) && (
        <header className="flex flex-wrap items-end gap-x-4 gap-y-2">
          <div className="min-w-0 flex-1 basis-56">
            {title && (
              <div className="flex min-h-7 min-w-0 items-center gap-2">
                <h3 id={id} className="text-title-sm">
                  {title}
                </h3>
                {scope && <SettingsScopeBadge scope={scope} />}
              </div>
            )}
            {description && <p className="max-w-xl text-caption text-pretty text-muted-foreground">{description}</p>}
          </div>
          {action && (
            // A ghost button has invisible padding. The negative margin aligns its text or icon with the right edge.
            <div className="ml-auto flex flex-none items-center gap-2 has-[>[data-variant=ghost]:last-child]:-mr-[9px] has-[>[data-variant=ghost][data-size^=icon]:last-child]:-mr-1.5">
              {action}
            </div>
          )}
        </header>
      )}
      {children}
    </section>
  )
}
