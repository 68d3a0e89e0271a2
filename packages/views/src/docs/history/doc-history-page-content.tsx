import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { DocVersion } from '@quorvel/core/api/endpoints/docs.ts'
import { docDetailOptions, docVersionOptions, docVersionsOptions, isDocNotFound } from '@quorvel/core/docs/doc-data.ts'
import { useUpdateDoc } from '@quorvel/core/docs/doc-mutations.ts'
import { dateTimeFormat } from '@quorvel/core/lib/date-time-format.ts'
import { useViewingTimezone } from '@quorvel/core/auth/use-viewing-timezone.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useQuery } from '@tanstack/react-query'
import { useMemo, useState } from 'react'
import { BreadcrumbHeader } from '../../layout/breadcrumb-header.tsx'
import { AppLink } from '../../navigation/app-link.tsx'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { ReadonlyContent } from '../../rich-content/readonly-content.tsx'
import { WindowedRows } from '../../windowing/windowed-rows.tsx'
import { docTitleClass } from '../page/doc-frame.tsx'
import { DocNotFound } from '../page/doc-not-found.tsx'
import { useDocFailureToast } from '../tree/use-doc-failure-toast.ts'

const noVersions: readonly DocVersion[] = []

export function DocHistoryPageContent({ docId }: { docId: string }) {
  const { t } = useT('docs')
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  const { push } = useNavigationActions()
  const reportFailure = useDocFailureToast()
  const { data: doc, error, refetch: reread } = useQuery({ ...docDetailOptions(ws, docId), enabled: ws !== '' })
  const list = useQuery({ ...docVersionsOptions(ws, docId), enabled: ws !== '' })
  const versions = list.data ?? noVersions
  const rows = useMemo(() => versions.map((version) => ({ id: `${version.number}`, version })), [versions])
  const [chosen, setChosen] = useState<number>()
  const selected = chosen ?? versions[0]?.number ?? 1
  const version = useQuery({ ...docVersionOptions(ws, docId, selected), enabled: versions.length > 0 })
  const { mutateAsync: update, isPending } = useUpdateDoc()
  if (isDocNotFound(error)) return <DocNotFound docId={docId} />

  const restore = () => {
    if (!doc || !version.data) return
    void update(
      { id: docId, baseRevision: doc.revision, action: 'restore', actionRef: version.data.number },
      // Not called if the user has left the page in the meantime.
      { onSuccess: () => push(paths.docDetail(docId)) },
    ).catch((failure: unknown) => {
      reportFailure(failure, 'save')
      // Loads the current revision, so that the user can try again. The server refuses an outdated `baseRevision`.
      void reread()
    })
  }
  const pane = () => {
    if (version.isLoadingError || (version.isSuccess && !version.data))
      return <RetryButton loading={version.isFetching} onClick={() => void version.refetch()} />
    if (!version.data)
      return list.isLoadingError ? null : (
        <p className="text-body text-muted-foreground">{t(($) => $.history.loading)}</p>
      )
    const { title, content } = version.data
    return (
      <article
        key={selected}
        className="flex animate-in flex-col gap-3 duration-[120ms] ease-out fade-in motion-reduce:animate-none"
      >
        <div className="flex items-start gap-4">
          <h1 className={`${docTitleClass} min-w-0 flex-1`}>{title || t(($) => $.untitled)}</h1>
          <Button
            variant="outline"
            loading={isPending}
            disabled={isPending || !doc || selected === doc.versionCount || content === undefined}
            onClick={restore}
          >
            {t(($) => $.history.restore)}
          </Button>
        </div>
        {version.data.docThreadId && (
          <AppLink
            href={`${paths.docDetail(docId)}?thread=${encodeURIComponent(version.data.docThreadId)}`}
            className="self-start text-caption text-info hover:underline"
          >
            {t(($) => $.history.from_discussion, { quote: version.data.docThreadQuote ?? '' })}
          </AppLink>
        )}
        <ReadonlyContent content={content ?? ''} />
      </article>
    )
  }
  return (
    <div className="@container/history flex h-full min-h-0 flex-col">
      <BreadcrumbHeader
        segments={[
          { href: paths.docs(), label: t(($) => $.kb) },
          { href: paths.docDetail(docId), label: doc?.title || t(($) => $.untitled), className: 'max-w-60' },
        ]}
        leaf={<span className="truncate font-medium">{t(($) => $.history.title)}</span>}
      />
      <div className="flex min-h-0 flex-1 flex-col @3xl/history:flex-row">
        <div
          data-tab-scroll-root=""
          className="max-h-48 flex-none overflow-y-auto border-b border-border p-2 @3xl/history:max-h-none @3xl/history:w-72 @3xl/history:border-r @3xl/history:border-b-0"
        >
          {list.isLoadingError ? (
            <RetryButton loading={list.isFetching} onClick={() => void list.refetch()} />
          ) : (
            <WindowedRows rows={rows} rowHeight={70}>
              {({ version: one }) => (
                <VersionButton
                  version={one}
                  isSelected={one.number === selected}
                  isCurrent={one.number === doc?.versionCount}
                  onSelect={() => setChosen(one.number)}
                />
              )}
            </WindowedRows>
          )}
        </div>
        <div className="min-h-0 flex-1 overflow-y-auto [scrollbar-gutter:stable]">
          <div className="mx-auto w-full max-w-180 px-6 pt-10 pb-24">{pane()}</div>
        </div>
      </div>
    </div>
  )
}

function RetryButton(props: { loading: boolean; onClick: () => void }) {
  const { t } = useT('docs')
  return (
    <Button variant="outline" {...props}>
      {t(($) => $.editor.retry)}
    </Button>
  )
}

interface VersionButtonProps {
  version: DocVersion
  isSelected: boolean
  isCurrent: boolean
  onSelect: () => void
}

function VersionButton({ version, isSelected, isCurrent, onSelect }: VersionButtonProps) {
  const { t } = useT('docs')
  const locale = useLocale()
  const timeZone = useViewingTimezone()
  const { getActorName } = useActorName()
  const { number, contributors, authorType, authorId, message, docThreadId, docThreadQuote, updatedAt } = version
  const names =
    contributors.length > 1
      ? contributors.map(({ type, id }) => getActorName(type, id)).join(', ')
      : getActorName(authorType ?? 'system', authorId ?? '')
  return (
    <button
      type="button"
      aria-pressed={isSelected}
      className="flex w-full flex-col gap-0.5 rounded-md px-3 py-2 text-left text-caption text-muted-foreground focus-inset hover:bg-surface-hover aria-pressed:bg-surface-selected"
      onClick={onSelect}
    >
      <span className="flex items-baseline gap-2">
        <span className="min-w-0 flex-1 truncate text-label text-foreground">
          {t(($) => $.version_number, { number })}
        </span>
        {isCurrent && <span className="flex-none">{t(($) => $.history.current)}</span>}
      </span>
      <span className="wrap-anywhere">{names}</span>
      {message && <span className="wrap-anywhere">{message}</span>}
      {docThreadId && (
        <span className="line-clamp-2 wrap-anywhere">
          {t(($) => $.history.from_discussion, { quote: docThreadQuote ?? '' })}
        </span>
      )}
      {!Number.isNaN(Date.parse(updatedAt)) && (
        <time dateTime={updatedAt} className="text-faint-foreground">
          {dateTimeFormat(locale, { dateStyle: 'medium', timeStyle: 'short', timeZone }).format(new Date(updatedAt))}
        </time>
      )}
    </button>
  )
}
