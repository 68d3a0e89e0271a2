/*
 * Lists the releases in a scrolling panel, each with its highlights and a link to its release
 * notes. The set of unread versions is turned into one `isNew` flag per release, which passes down
 * to the rows and affects only badges and text colours. `onClose` takes the same path down to the
 * action buttons, so that following a highlight can close the panel. Opening, closing and marking
 * as seen are left to the caller.
 */
import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { ArrowUpRight, X } from 'lucide-react'
import type { ReactNode } from 'react'
import { useOutsideLinks } from '../navigation/outside-links.ts'
import { HighlightActionButton } from './highlight-action-button.tsx'
import {
  formatReleaseDate,
  highlightCopy,
  releaseAnchor,
  versionLabel,
  type Highlight,
  type Release,
} from './releases.ts'

interface WhatsNewPanelProps {
  /**
   * Rendered in the order given, so the caller provides them newest first.
   */
  releases: readonly Release[]
  /** Versions that get the "New" badge. */
  unreadVersions: ReadonlySet<string>
  /**
   * Called by the close button and handed to each highlight's action as `onDone`.
   */
  onClose: () => void
}

export function WhatsNewPanel({ releases, unreadVersions, onClose }: WhatsNewPanelProps) {
  const { t } = useT('layout')
  // While this is empty the footer leaves out the version. The changelog link still sits on the
  // right, because `OutsideLink` brings its own left margin.
  const serverVersion = useConfigStore((state) => state.serverVersion)
  const { changelog } = useOutsideLinks()
  return (
    <div className="flex min-h-0 flex-col">
      <div className="flex items-center justify-between border-b py-2 pr-2 pl-4">
        <h2 className="text-title">{t(($) => $.whats_new.panel.title)}</h2>
        <IconButton label={t(($) => $.whats_new.panel.close)} onClick={onClose}>
          <X />
        </IconButton>
      </div>
      <div className="max-h-[min(70vh,560px)] overflow-y-auto overscroll-contain px-4 divided">
        {releases.map((release) => (
          <ReleaseSection
            key={release.version}
            release={release}
            isNew={unreadVersions.has(release.version)}
            onClose={onClose}
          />
        ))}
      </div>
      <div className="flex items-center justify-between gap-3 border-t px-4 py-2.5 text-caption text-muted-foreground">
        {serverVersion && (
          <span className="min-w-0 truncate">{t(($) => $.help.server_version, { version: serverVersion })}</span>
        )}
        <OutsideLink address={changelog}>{t(($) => $.whats_new.panel.full_changelog)}</OutsideLink>
      </div>
    </div>
  )
}

interface ReleaseSectionProps {
  release: Release
  /**
   * Taken from the versions the caller passes in and not from the user's mark, so the badge can
   * stay while the panel is open even though the release has been marked as seen.
   */
  isNew: boolean
  onClose: () => void
}

function ReleaseSection({ release, isNew, onClose }: ReleaseSectionProps) {
  const { t } = useT('layout')
  // The language for the release date. The `time` element keeps the raw YYYY-MM-DD value beside
  // the formatted text, for software that reads it.
  const locale = useLocale()
  const { changelog } = useOutsideLinks()
  const { version, date, highlights } = release
  return (
    <section aria-label={versionLabel(version)} className="flex flex-col gap-4 py-4">
      <div className="flex items-center gap-2 text-caption text-muted-foreground">
        <span className={cn('font-medium', isNew && 'text-foreground')}>{versionLabel(version)}</span>
        <time dateTime={date}>{formatReleaseDate(date, locale)}</time>
        {isNew && (
          <Badge variant="brand" className="ml-auto">
            {t(($) => $.whats_new.panel.new)}
          </Badge>
        )}
      </div>
      {highlights.map((highlight) => (
        <HighlightRow key={highlight.id} highlight={highlight} isNew={isNew} onClose={onClose} />
      ))}
      <OutsideLink address={releaseAnchor(changelog, version)}>
        {t(($) => $.whats_new.panel.release_notes, { version })}
      </OutsideLink>
    </section>
  )
}

/**
 * Titles of releases that aren't new are muted, so the unread ones stand out while scrolling. The
 * body text looks the same in both cases.
 */
function HighlightRow({ highlight, isNew, onClose }: { highlight: Highlight; isNew: boolean; onClose: () => void }) {
  // Renamed with a capital letter because JSX treats a lowercase tag as an HTML element and not as
  // a component.
  const { icon: Icon, action } = highlight
  const { t } = useT('layout')
  // `highlightCopy` looks its keys up under `whats_new`, so `t` has to come from the `layout`
  // namespace used above.
  const { title, body } = highlightCopy(highlight, t)
  return (
    <div className="flex gap-3">
      <span className="flex size-8 flex-none items-center justify-center rounded-button-sm border bg-muted text-muted-foreground">
        <Icon size={16} aria-hidden />
      </span>
      <div className="flex min-w-0 flex-col items-start gap-1">
        <h3 className={cn('text-body font-medium', !isNew && 'text-muted-foreground')}>{title}</h3>
        <p className="text-label font-normal text-muted-foreground">{body}</p>
        {action && (
          <div className="mt-1">
            <HighlightActionButton action={action} onDone={onClose} />
          </div>
        )}
      </div>
    </div>
  )
}

/**
 * Opens in a new tab, so the app keeps its state. `noopener` denies the new page a handle on this
 * window, and `noreferrer` keeps this page's address out of the request.
 */
const OutsideLink = ({ address, children }: { address: string; children: ReactNode }) => (
  <a
    href={address}
    target="_blank"
    rel="noopener noreferrer"
    className="ml-auto flex flex-none items-center gap-1 text-caption text-muted-foreground hover:text-foreground"
  >
    {children}
    <ArrowUpRight size={14} aria-hidden />
  </a>
)
