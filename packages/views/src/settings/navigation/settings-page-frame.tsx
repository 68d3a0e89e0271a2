import { useMemo, useState, type ReactNode } from 'react'
import { AppLink } from '../../navigation/app-link.tsx'
import { SettingsHeaderContext } from '../blocks/settings-header-context.ts'
import { SettingsTitleLine } from '../blocks/settings-title-line.tsx'

interface SettingsPageFrameProps {
  title: string
  /** URL of the tab, to which the breadcrumb of its detail views leads. */
  href: string
  /** The content of the tab. */
  children: ReactNode
}

/** The frame of a settings page, with a header into which the tab renders its scope, actions and breadcrumb. */
export function SettingsPageFrame({ title, href, children }: SettingsPageFrameProps) {
  const [trail, setTrail] = useState<HTMLElement | null>(null)
  const [meta, setMeta] = useState<HTMLElement | null>(null)
  const [actions, setActions] = useState<HTMLElement | null>(null)
  const [isDetail, setDetail] = useState(false)
  const header = useMemo(() => ({ trail, meta, actions, onDetailChange: setDetail }), [trail, meta, actions])
  return (
    // Tabs with tables or editors set `data-wide` to get more room.
    <div className="mx-auto w-full max-w-188 px-10 pt-10 pb-16 has-data-wide:max-w-260">
      <SettingsTitleLine
        title={
          <>
            {isDetail ? (
              <AppLink href={href} className="flex-none rounded-xs text-muted-foreground hover:text-foreground">
                {title}
              </AppLink>
            ) : (
              <span className="truncate">{title}</span>
            )}
            <span ref={setTrail} className="contents" />
          </>
        }
        meta={<span ref={setMeta} className="contents" />}
        actions={<span ref={setActions} className="contents" />}
      />
      <SettingsHeaderContext value={header}>{children}</SettingsHeaderContext>
    </div>
  )
}
