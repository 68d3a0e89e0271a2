/*
 * Lets the user look through the saved versions of a skill, read the files of each one and restore
 * an older one. The tab loads the list of versions first, and the panes below it appear once there
 * is at least one. The picked version number determines which version's files are fetched and
 * which version the restore dialog acts on. After a restore the dialog updates the cached skill,
 * reloads the list and clears the pick, so the view follows the latest version again.
 */
import { api } from '@quorvel/core/api/client.ts'
import type { Skill, SkillVersionSummary } from '@quorvel/core/api/endpoints/skills.ts'
import { refresh } from '@quorvel/core/cache/entries.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { SKILL_MD } from '@quorvel/core/skills/archive/archive-members.ts'
import { receiveSkill } from '@quorvel/core/skills/skill-cache.ts'
import { skillKeys, skillVersionDetailOptions, skillVersionsOptions } from '@quorvel/core/skills/skill-data.ts'
import { useSkillDrafts } from '@quorvel/core/skills/skill-draft.ts'
import { useSourceLabel } from '@quorvel/core/skills/use-source-label.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Notice } from '@quorvel/ui/components/notice.tsx'
import { Segmented } from '@quorvel/ui/components/segmented.tsx'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { moveBetweenTabs } from '@quorvel/ui/lib/move-between-tabs.ts'
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { History, RotateCcw, TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { CollectionPageState } from '../../layout/collection-list/collection-page-state.tsx'
import { RelativeTime } from '../../layout/relative-time.tsx'
import { Confirm } from '../../modals/confirm.tsx'
import { FileViewer, type FileMode } from './file-viewer.tsx'

interface SkillVersionsTabProps {
  /**
   * The saved skill. Its id selects the versions to load, and the skill itself is handed on to the
   * file viewer.
   */
  skill: Skill
  wsId: string
  /**
   * Without it the versions can still be read, but the restore button is missing.
   */
  canEdit: boolean
  /** Whether the draft has changes, which restoring a version would discard. */
  hasUnsavedChanges: boolean
  /**
   * Used to find the name for the user id stored in a version.
   */
  members: readonly Member[]
}

/**
 * Shared placeholder for the two loads here, the list of versions and the contents of one version.
 */
const TwoLines = () => (
  <div aria-busy className="flex flex-col gap-2 p-6">
    <Skeleton className="h-4 w-2/3" />
    <Skeleton className="h-4 w-1/2" />
  </div>
)

/** Lists the saved versions of a skill with their contents. */
export function SkillVersionsTab({ skill, wsId, ...rest }: SkillVersionsTabProps) {
  const { t } = useT('skills')
  const { data: versions, isError } = useQuery(skillVersionsOptions(wsId, skill.id))
  // The data is tested before the error, so a list that is already cached stays on screen when a
  // later reload fails. The error text appears only if there is nothing to show.
  if (versions === undefined)
    return isError ? (
      <p role="alert" className="p-6 text-muted-foreground">
        {t(($) => $.detail.versions.load_failed)}
      </p>
    ) : (
      <TwoLines />
    )
  // The first entry counts as the current version, so the list has to come with the newest version
  // first. An empty list gives undefined here and leads to the empty state.
  const [latest] = versions
  if (!latest)
    return <CollectionPageState className="flex-1" icon={History} title={t(($) => $.detail.versions.empty)} />
  return <VersionPanes skill={skill} wsId={wsId} versions={versions} latest={latest} {...rest} />
}

interface VersionPanesProps extends SkillVersionsTabProps {
  versions: readonly SkillVersionSummary[]
  /**
   * Must be an element of the versions array itself and not a copy, because it is compared by
   * identity to mark the current version and to hide the restore button.
   */
  latest: SkillVersionSummary
}

function VersionPanes({ skill, wsId, canEdit, hasUnsavedChanges, members, versions, latest }: VersionPanesProps) {
  const { t } = useT('skills')
  // Undefined means that the view follows the latest version. The number is stored instead of the
  // object, because a reload of the list can replace the objects while the number still matches.
  const [pickedVersion, setPickedVersion] = useState<number>()
  // Whether the restore dialog is open. It is separate from the pick, so cancelling leaves the
  // selected version as it was.
  const [isAsking, setAsking] = useState(false)
  // Falls back to the latest version if nothing is picked or the picked number is no longer in the
  // list. With versions 5, 4 and 3, a pick of 4 selects that entry, and a pick of 9 selects 5.
  // Picking 5 by hand yields the same object as latest, so no restore is offered for it.
  const selected = versions.find(({ version }) => version === pickedVersion) ?? latest
  return (
    <div className="@container flex min-h-0 flex-1 flex-col">
      <div className="flex min-h-0 flex-1 flex-col @lg:flex-row">
        {/* oxlint-disable-next-line jsx-a11y/interactive-supports-focus -- its tabs have the focus */}
        <div
          role="tablist"
          aria-orientation="vertical"
          aria-label={t(($) => $.detail.versions.list_aria)}
          onKeyDown={moveBetweenTabs}
          className="max-h-2/5 flex-none overflow-y-auto border-border p-2 @max-lg:border-b @lg:max-h-none @lg:w-56 @lg:border-r @3xl:w-72"
        >
          {versions.map((version) => (
            <VersionTab
              key={version.version}
              version={version}
              isCurrent={version === latest}
              isSelected={version === selected}
              authorName={members.find(({ user_id }) => user_id === version.created_by)?.name}
              onSelect={() => setPickedVersion(version.version)}
            />
          ))}
        </div>
        <VersionFiles
          skill={skill}
          wsId={wsId}
          version={selected.version}
          onRestore={canEdit && selected !== latest ? () => setAsking(true) : undefined}
        />
      </div>
      <RestoreDialog
        skillId={skill.id}
        wsId={wsId}
        version={selected.version}
        hasUnsavedChanges={hasUnsavedChanges}
        open={isAsking}
        onOpenChange={setAsking}
        onRestored={() => setPickedVersion(undefined)}
      />
    </div>
  )
}

interface VersionTabProps {
  version: SkillVersionSummary
  isCurrent: boolean
  isSelected: boolean
  /**
   * Undefined if the author is not among the members. The tab then shows the text for an unknown
   * author, as it does for an empty name.
   */
  authorName: string | undefined
  onSelect: () => void
}

function VersionTab({ version, isCurrent, isSelected, authorName, onSelect }: VersionTabProps) {
  const { t } = useT('skills')
  // The hook returns a function, which is then applied to this version to describe where it came
  // from.
  const sourceLabel = useSourceLabel()
  return (
    <button
      type="button"
      role="tab"
      aria-selected={isSelected}
      onClick={onSelect}
      className={cn(
        'flex w-full min-w-0 flex-col gap-0.5 rounded-sm px-2.5 py-1.5 text-left',
        isSelected ? 'bg-sidebar-accent' : 'hover:bg-surface-hover',
      )}
    >
      <span className="flex w-full items-center gap-2">
        <span className="font-mono text-label">
          {t(($) => $.detail.versions.version_label, { version: version.version })}
        </span>
        {isCurrent && <Badge variant="secondary">{t(($) => $.detail.versions.current)}</Badge>}
        <RelativeTime
          date={version.created_at}
          className="ml-auto flex-none text-caption text-muted-foreground tabular-nums"
        />
      </span>
      <span className="w-full truncate text-caption text-muted-foreground">
        {`${sourceLabel(version)} · ${authorName || t(($) => $.detail.versions.unknown_author)}`}
      </span>
    </button>
  )
}

interface VersionFilesProps {
  skill: Skill
  wsId: string
  /**
   * Part of the query and of the key of the file viewer, so another version loads its own contents
   * and starts with a fresh viewer.
   */
  version: number
  /** Undefined for the current version, and for users who can't edit the skill. */
  onRestore: (() => void) | undefined
}

function VersionFiles({ skill, wsId, version, onRestore }: VersionFilesProps) {
  const { t } = useT('skills')
  // Each version has its own query. After a switch to one that isn't cached, data is undefined and
  // the placeholder shows until it arrives.
  const { data, isError } = useQuery(skillVersionDetailOptions(wsId, skill.id, version))
  // Kept when the version changes, because this component isn't remounted. The user can thus
  // compare the same file across versions.
  const [picked, setPicked] = useState(SKILL_MD)
  const [mode, setMode] = useState<FileMode>('preview')
  // SKILL_MD comes first and is added by hand, since its text is in the content field and not in
  // the list of files. While the version loads, it is the only tab.
  const paths = [SKILL_MD, ...(data?.files.map(({ path }) => path) ?? [])]
  // A version may lack the picked file. The main file is shown then, but the pick itself is not
  // changed: going from a version with a.md to one without it shows SKILL_MD, and going back shows
  // a.md again.
  const selectedPath = paths.includes(picked) ? picked : SKILL_MD
  // Undefined means that the version isn't loaded. An empty file gives an empty string, which is
  // why the check below compares with undefined and still opens the viewer.
  const content =
    selectedPath === SKILL_MD ? data?.content : data?.files.find(({ path }) => path === selectedPath)?.content
  return (
    <div className="flex min-h-0 min-w-0 flex-1 flex-col">
      <div className="flex min-h-10 flex-none items-center gap-2 border-b border-border px-2">
        {/* oxlint-disable-next-line jsx-a11y/interactive-supports-focus -- its tabs have the focus */}
        <div
          role="tablist"
          aria-label={t(($) => $.detail.files.list_aria)}
          onKeyDown={moveBetweenTabs}
          className="flex max-h-24 min-w-0 flex-1 flex-wrap gap-0.5 overflow-y-auto py-1"
        >
          {paths.map((path) => (
            <button
              key={path}
              type="button"
              role="tab"
              aria-selected={path === selectedPath}
              onClick={() => setPicked(path)}
              className={cn(
                'h-7 flex-none rounded-sm px-2 font-mono text-caption -outline-offset-2',
                path === selectedPath ? 'bg-sidebar-accent' : 'text-muted-foreground hover:bg-surface-hover',
              )}
            >
              {path}
            </button>
          ))}
        </div>
        <Segmented
          label={t(($) => $.detail.files.mode_aria)}
          value={mode}
          onChange={setMode}
          className="flex-none"
          options={[
            { value: 'preview', label: t(($) => $.detail.files.mode_preview) },
            { value: 'raw', label: t(($) => $.detail.files.mode_raw) },
          ]}
        />
        {onRestore && (
          <Button variant="outline" size="sm" onClick={onRestore}>
            <RotateCcw />
            {t(($) => $.detail.versions.restore)}
          </Button>
        )}
      </div>
      <div className="min-h-0 flex-1">
        {content !== undefined ? (
          <FileViewer
            key={`${version} ${selectedPath}`}
            path={selectedPath}
            content={content}
            skill={skill}
            mode={mode}
            readOnly
          />
        ) : isError ? (
          <p role="alert" className="p-6 text-muted-foreground">
            {t(($) => $.detail.versions.load_failed)}
          </p>
        ) : (
          <TwoLines />
        )}
      </div>
    </div>
  )
}

interface RestoreDialogProps {
  skillId: string
  wsId: string
  version: number
  /**
   * Only adds the warning to the dialog. It doesn't prevent the restore.
   */
  hasUnsavedChanges: boolean
  open: boolean
  onOpenChange: (open: boolean) => void
  /**
   * Runs after a successful restore and not after a failed one.
   */
  onRestored: () => void
}

function RestoreDialog({
  skillId,
  wsId,
  version,
  hasUnsavedChanges,
  open,
  onOpenChange,
  onRestored,
}: RestoreDialogProps) {
  const { t } = useT('skills')
  const client = useQueryClient()
  return (
    <Confirm
      open={open}
      onOpenChange={onOpenChange}
      title={t(($) => $.detail.versions.dialog.title, { version })}
      description={t(($) => $.detail.versions.dialog.description, { version })}
      cancelLabel={t(($) => $.detail.versions.dialog.cancel)}
      confirmLabel={t(($) => $.detail.versions.dialog.confirm)}
      busyLabel={t(($) => $.detail.versions.dialog.restoring)}
      icon={<RotateCcw />}
      failure={t(($) => $.detail.versions.toast_restore_failed)}
      onConfirm={async () => {
        // If this call fails, the error leaves the handler here, so the draft, the cached list and
        // the selection stay untouched.
        const restored = await api.restoreSkillVersion(skillId, version)
        // The draft was based on the text before the restore. It is dropped only if receiveSkill
        // reports true for the restored skill, and is kept otherwise.
        if (receiveSkill(client, wsId, skillId, restored)) useSkillDrafts.getState().discard(skillId)
        // Reloads the list of versions after the restore. With exact, entries whose longer keys
        // start with this one are left alone.
        refresh(client, skillKeys.versions(wsId, skillId), { exact: true })
        toast.success(t(($) => $.detail.versions.toast_restored, { version }))
        // Clears the pick, so the selection moves along when the reloaded list has a new first
        // entry.
        onRestored()
      }}
    >
      {hasUnsavedChanges && (
        <Notice tone="warning" icon={<TriangleAlert />}>
          {t(($) => $.detail.versions.dialog.unsaved_warning)}
        </Notice>
      )}
    </Confirm>
  )
}
