import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceSlug } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { QuorvelIcon } from '@quorvel/ui/components/quorvel-icon.tsx'
import { Link } from 'lucide-react'
import { Fragment } from 'react'
import { useModalStore } from '../../modals/modal-store.ts'
import { useAppOrigin } from '../../navigation/app-origin.ts'
import { appPathOf } from '../../navigation/open-link.ts'
import { usePalette } from '../shell/palette-context.ts'
import { HAND_TO_AGENT } from '../shell/palette-highlight.ts'
import { LoadingRow, PaletteGroup, PaletteItem, PaletteNote, RowHint } from '../shell/palette-list.tsx'
import { BestMatchGroups } from './best-match.tsx'
import type { HandToAgentSeed, RootModel } from './root-model.ts'
import { EmptyState } from './empty-state.tsx'
import { useResultGroups, ProjectResults, IssueResults } from './result-groups.tsx'

/** The palette's start page: suggestions, or search results when there is a query. */
export function RootView({ model }: { model: RootModel }) {
  const { t } = useT('search')
  const isGuest = useIsGuest(useWorkspaceId())
  const groups = useResultGroups(model)
  const linkedPath = appPathOf(model.text, useWorkspaceSlug(), useAppOrigin())
  if (model.text === '') return <EmptyState model={model} />
  if (linkedPath) return <LinkRow path={linkedPath} />

  const { server, partitioned, bestMatch, handToAgent, hasResults, primaryIssueTarget, text } = model
  return (
    <>
      {bestMatch && (
        <BestMatchGroups
          bestMatch={bestMatch}
          query={text}
          target={isGuest ? null : primaryIssueTarget}
          canCreate={!isGuest}
        />
      )}
      {groups.map(({ key, content }) => (
        <Fragment key={key}>{content}</Fragment>
      ))}
      {partitioned.hasCancelled && (
        <PaletteGroup heading={t(($) => $.groups.cancelled)}>
          <ProjectResults projects={partitioned.cancelledProjects} server={server} />
          <IssueResults issues={partitioned.cancelledIssues} server={server} />
        </PaletteGroup>
      )}
      {!hasResults &&
        !bestMatch &&
        (server.isLoading ? <LoadingRow /> : <PaletteNote>{t(($) => $.empty.no_results)}</PaletteNote>)}
      {handToAgent && !isGuest && <HandToAgentRow seed={handToAgent} disabled={server.stale} />}
    </>
  )
}

/** The only result for a pasted link. Opens it in the application, which has no address bar. */
function LinkRow({ path }: { path: string }) {
  const { t } = useT('layout')
  const { navigate } = usePalette()
  return (
    <PaletteItem value="link" type="page" className="mt-1" onSelect={() => navigate(path)}>
      <Link size={16} />
      <span className="flex-none">{t(($) => $.context_menu.open_link)}</span>
      <span className="min-w-0 truncate text-faint-foreground">{path}</span>
    </PaletteItem>
  )
}

/**
 * The last search result: creates a task for an agent from the typed text. Opens a dialog, and saves nothing until the user confirms it.
 */
function HandToAgentRow({ seed, disabled }: { seed: HandToAgentSeed; disabled: boolean }) {
  const { t } = useT('search')
  const { close } = usePalette()
  return (
    <PaletteItem
      value={HAND_TO_AGENT}
      type="command"
      disabled={disabled}
      className="mt-1"
      onSelect={() => {
        close()
        useModalStore.getState().open('quick-create-issue', { ...seed })
      }}
    >
      <QuorvelIcon size={16} className="flex-none text-brand" />
      <span className="min-w-0 truncate">{t(($) => $.delegate.row, { prompt: seed.prompt })}</span>
      <RowHint>{t(($) => $.delegate.hint)}</RowHint>
    </PaletteItem>
  )
}
