/*
 * Assembles the page of a loaded skill: header menu, properties panel, save bar, dialogs and one
 * of three views chosen by the URL. `useSkillEditing` supplies a draft, and the panel, the editor
 * and the file actions change it through the same `change` function, so an edit in one place shows
 * in the others. `useFilesView` keeps the selected file and its display mode apart from that
 * draft. Deletion bypasses the draft: it calls the server directly, then leaves the page and
 * clears what remains of the skill.
 */
import { canEditSkill } from '@quorvel/core/agents/permissions.ts'
import { api } from '@quorvel/core/api/client.ts'
import type { Skill } from '@quorvel/core/api/endpoints/skills.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { SKILL_MD } from '@quorvel/core/skills/archive/archive-members.ts'
import { refreshSkillsAndAgents } from '@quorvel/core/skills/skill-cache.ts'
import { selectSkillAssignments } from '@quorvel/core/skills/skill-list.ts'
import { useSkillDrafts } from '@quorvel/core/skills/skill-draft.ts'
import { readOrigin } from '@quorvel/core/skills/skill-origin.ts'
import { Notice } from '@quorvel/ui/components/notice.tsx'
import { useQueryClient } from '@tanstack/react-query'
import { TriangleAlert } from 'lucide-react'
import { useCallback, useMemo, useState } from 'react'
import { toast } from 'sonner'
import { CapabilityBanner } from '../../layout/object-page/capability-banner.tsx'
import { ObjectPage } from '../../layout/object-page/object-page.tsx'
import type { BreadcrumbSegment } from '../../layout/breadcrumb-header.tsx'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { useRestoredState } from '../../platform/scroll-restoration.tsx'
import { AddToAgentDialog } from '../actions/add-to-agent-dialog.tsx'
import { DeleteSkillsQuestion } from '../actions/delete-skills-question.tsx'
import { RefreshSkillDialog } from '../actions/refresh-skill-dialog.tsx'
import { useSkillSurroundings } from '../use-skill-surroundings.ts'
import { hasPreview, type FileMode } from './file-viewer.tsx'
import { SkillFilesEditor } from './skill-files-editor.tsx'
import { SkillHeaderActions } from './skill-header-actions.tsx'
import { SkillOverview } from './skill-overview.tsx'
import { SkillPropertiesPanel } from './skill-properties-panel.tsx'
import { SkillSaveBar } from './skill-save-bar.tsx'
import { SkillVersionsTab } from './skill-versions-tab.tsx'
import { useSkillEditing } from './use-skill-editing.ts'

/**
 * The fallback for a skill that isn't loaded passes the same id, so both pages refer to one
 * layout.
 */
export const SKILL_LAYOUT_ID = 'quorvel_skill_layout'

type SkillView = 'overview' | 'files' | 'versions'

/** Returns the current view, which is stored in the URL, so that the browser's back button and the breadcrumb work. */
function useSkillView(skillId: string) {
  const { searchParams, push } = useNavigation()
  const paths = useWorkspacePaths()
  const asked = searchParams.get('view')
  // A missing or unknown value counts as the overview: `?view=files` gives `files`, while
  // `?view=abc` gives `overview`.
  const view: SkillView = asked === 'files' || asked === 'versions' ? asked : 'overview'
  const href = paths.skillDetail(skillId)
  // The overview can't be requested here, because its address is the plain `href`, which the
  // breadcrumb uses. The function is memoized because `openFile`, which is built on it, has to
  // stay stable for the overview's file list.
  const open = useCallback((next: 'files' | 'versions') => push(`${href}?view=${next}`), [push, href])
  return { view, href, open }
}

interface SkillPageProps {
  skill: Skill
  segments: readonly BreadcrumbSegment[]
  /**
   * Tells the parent that a deletion is running, so that a 404 for the skill doesn't unmount this
   * page and its dialog in the meantime.
   */
  setDeleting: (isDeleting: boolean) => void
}

/** The page of a skill, after the skill has loaded. */
export function SkillPage({ skill, segments, setDeleting }: SkillPageProps) {
  const { t } = useT('skills')
  const { context, agents, members, runtimes, userId, role, isRoleLoading, wsId } = useSkillSurroundings()
  const { view, href, open } = useSkillView(skill.id)
  // Depends on `role`, so the answer can change once the role has loaded. Until then, `canEdit`
  // may be false although no read-only notice is shown.
  const permission = canEditSkill(skill, { userId, role })
  const canEdit = permission.allowed
  const onOpenVersions = useCallback(() => open('versions'), [open])
  const editing = useSkillEditing({ skill, wsId, canEdit, onOpenVersions })
  const { draft, changed, change, latestVersion } = editing
  // Works on the draft's files and not on those of the saved skill, so a file that was added,
  // renamed or deleted shows up that way before it is saved.
  const files = useFilesView({ files: draft.files, change, open })
  // One value serves all three dialogs, so at most one can be open, and `undefined` means none.
  // `dialogProps` turns it into the `open` flag and the handler for a single dialog.
  const [dialog, setDialog] = useState<'add' | 'refresh' | 'delete'>()
  const dialogProps = (name: typeof dialog) => ({
    open: dialog === name,
    onOpenChange: (isOpen: boolean) => setDialog(isOpen ? name : undefined),
  })

  const origin = readOrigin(skill)
  const creator = members.find(({ user_id }) => user_id === skill.created_by)
  // Falls back to an empty list when the map has no entry for this skill. The length is also the
  // agent count in the question before deletion.
  const users = useMemo(() => selectSkillAssignments(agents).get(skill.id) ?? [], [agents, skill.id])
  // The title and breadcrumb fall back to the saved name while the name field is blank. The panel
  // gets the raw `draft.name`, so the user can clear the field and type a new name, and the save
  // bar gets `canSave` as false until the field has a visible character.
  const name = draft.name.trim() || skill.name
  // Don't show the read-only notice before the user's role is known.
  const isReadOnly = !canEdit && !isRoleLoading
  // Shown either inside the overview or in a strip above the other two views. When neither notice
  // applies, the strip has no children, and its `empty:hidden` class removes its padding and
  // border.
  const notices = (
    <>
      {isReadOnly && (
        <CapabilityBanner reason={permission.reason} resource="skill" {...(creator && { ownerName: creator.name })} />
      )}
      {editing.replacesNewer && (
        <Notice tone="warning" icon={<TriangleAlert />}>
          {t(($) => $.detail.replaces_newer)}
        </Notice>
      )}
    </>
  )
  // The overview is the top level of the page. The other two views add the skill's name to the
  // breadcrumb as a link back to it.
  const isOverview = view === 'overview'
  return (
    <div className="relative h-full">
      <ObjectPage
        type="skill"
        layoutId={SKILL_LAYOUT_ID}
        segments={isOverview ? segments : [...segments, { href, label: name, className: 'min-w-0' }]}
        leaf={
          isOverview ? (
            name
          ) : view === 'files' ? (
            <span className="font-mono">{files.selectedPath}</span>
          ) : (
            t(($) => $.detail.menu.version_history)
          )
        }
        actions={
          <SkillHeaderActions
            origin={origin}
            canEdit={canEdit}
            onOpenVersions={onOpenVersions}
            onAddToAgent={() => setDialog('add')}
            onRefresh={() => setDialog('refresh')}
            onDelete={() => setDialog('delete')}
          />
        }
        panel={
          <SkillPropertiesPanel
            skill={skill}
            name={draft.name}
            description={draft.description}
            canEdit={canEdit}
            origin={origin}
            originRuntime={
              origin.type === 'runtime_local' ? runtimes.find(({ id }) => id === origin.runtime_id) : undefined
            }
            creator={creator}
            latestVersion={latestVersion}
            onNameChange={(next) => change(() => ({ name: next }))}
            onDescriptionChange={(description) => change(() => ({ description }))}
            onOpenVersions={onOpenVersions}
          />
        }
      >
        {isOverview ? (
          <SkillOverview
            name={name}
            description={draft.description}
            content={draft.content}
            supportingPaths={files.supportingPaths}
            agents={users}
            canEdit={!isReadOnly}
            latestVersion={latestVersion}
            notices={notices}
            onOpenVersions={onOpenVersions}
            onOpenSkillMd={() => (canEdit ? files.edit(SKILL_MD) : files.openFile(SKILL_MD))}
            onOpenFile={files.openFile}
            onAddFile={files.startAdding}
            onAddToAgent={() => setDialog('add')}
          />
        ) : (
          <div className="flex h-full min-h-0 flex-col">
            <div className="flex flex-none flex-col gap-2 border-b border-border px-4 py-2 empty:hidden">{notices}</div>
            {view === 'files' ? (
              <SkillFilesEditor
                {...files.editor}
                selectedContent={
                  files.selectedPath === SKILL_MD
                    ? draft.content
                    : (draft.files.find(({ path }) => path === files.selectedPath)?.content ?? '')
                }
                skill={draft}
                canEdit={canEdit}
              />
            ) : (
              <SkillVersionsTab
                skill={skill}
                wsId={wsId}
                canEdit={canEdit}
                hasUnsavedChanges={changed.length > 0}
                members={members}
              />
            )}
          </div>
        )}
      </ObjectPage>
      <SkillSaveBar
        changed={changed}
        canSave={draft.name.trim() !== ''}
        isSaving={editing.isSaving}
        onDiscard={editing.discard}
        onSave={() => void editing.save()}
      />
      <AddToAgentDialog skills={[skill]} context={context} {...dialogProps('add')} />
      <RefreshSkillDialog skill={skill} origin={origin} wsId={wsId} {...dialogProps('refresh')} />
      <DeleteConfirmation
        skill={skill}
        agentCount={users.length}
        wsId={wsId}
        setDeleting={setDeleting}
        {...dialogProps('delete')}
      />
    </div>
  )
}

interface FilesViewOptions {
  files: Skill['files'] | ReturnType<typeof useSkillEditing>['draft']['files']
  /**
   * Takes a function that receives the draft and returns just the fields to replace, such as `{
   * content }`.
   */
  change: ReturnType<typeof useSkillEditing>['change']
  open: (view: 'files') => void
}

/** State of the files view: the selected file and how it is displayed, with the actions that change files in the draft. */
function useFilesView({ files, change, open }: FilesViewOptions) {
  const [picked, setPicked] = useRestoredState('skill-file', SKILL_MD)
  const [mode, setMode] = useRestoredState<FileMode>('skill-file-mode', 'preview')
  const [isAddingFile, setAddingFile] = useState(false)
  // The file whose editor should take the focus. Storing a path instead of a flag ties the request
  // to that file, and it stays until the editor reports it through `onFocusHandled`.
  const [focusPath, setFocusPath] = useState<string>()
  // The text of SKILL.md is in `draft.content` and not in `files`, so its path is added here. It
  // must come first, because `supportingPaths` drops the first entry: the files `a.md` and `b.txt`
  // give three paths here and two there.
  const filePaths = useMemo(() => [SKILL_MD, ...files.map(({ path }) => path)], [files])
  const supportingPaths = useMemo(() => filePaths.slice(1), [filePaths])
  // `picked` can name a file that the draft no longer has, for example after it was deleted.
  // SKILL.md is shown then, but `picked` stays as it is, so the earlier choice applies again if
  // the file comes back.
  const selectedPath = filePaths.includes(picked) ? picked : SKILL_MD

  // The three updates belong together: the focus request counts only for the selected file, and
  // the text is edited in raw mode. It doesn't change the view, which `edit` does for callers on
  // the overview.
  const startEditing = (path: string) => {
    setPicked(path)
    setMode('raw')
    setFocusPath(path)
  }
  // Keeps the current mode, unlike `edit`, so a file can open as a preview.
  const openFile = useCallback(
    (path: string) => {
      setPicked(path)
      open('files')
    },
    [setPicked, open],
  )
  return {
    selectedPath,
    supportingPaths,
    edit(path: string) {
      startEditing(path)
      open('files')
    },
    openFile,
    // The flag is kept in this hook and not in the editor, which isn't mounted on the overview.
    // The field for the new path is therefore already open when the files view appears.
    startAdding: () => {
      setAddingFile(true)
      open('files')
    },
    editor: {
      filePaths,
      selectedPath,
      mode,
      isAddingFile,
      focusEditor: focusPath === selectedPath,
      onSelectPath: setPicked,
      onModeChange: setMode,
      onStartAddFile: () => setAddingFile(true),
      onCancelAddFile: () => setAddingFile(false),
      onFocusHandled: () => setFocusPath(undefined),
      onEditFile: startEditing,
      // Files are found by their path throughout this hook, so `path` must not be in use yet. The
      // new file has to enter the draft along with the selection, because `selectedPath` would
      // otherwise fall back to SKILL.md.
      onAddFile(path: string) {
        change((draft) => ({ files: [...draft.files, { id: '', path, content: '' }] }))
        setAddingFile(false)
        startEditing(path)
      },
      // The selection needs no reset, because `selectedPath` falls back to SKILL.md once the path
      // is gone.
      onDeleteFile: (path: string) => change((draft) => ({ files: draft.files.filter((file) => file.path !== path) })),
      onRenameFile(from: string, to: string) {
        change((draft) => ({
          files: draft.files.map((file) => (file.path === from ? { ...file, path: to } : file)),
        }))
        // Without this, renaming the open file would make the view jump to SKILL.md, because
        // `picked` would still hold the old path.
        if (selectedPath === from) setPicked(to)
      },
      onContentChange(content: string) {
        // A text file gets a preview when somebody types, for example, a Hebrew word. The editor must stay open then.
        if (hasPreview(selectedPath, content)) setMode('raw')
        change((draft) =>
          selectedPath === SKILL_MD
            ? { content }
            : { files: draft.files.map((file) => (file.path === selectedPath ? { ...file, content } : file)) },
        )
      },
    },
  }
}

interface DeleteConfirmationProps {
  skill: Skill
  agentCount: number
  wsId: string
  open: boolean
  setDeleting: (isDeleting: boolean) => void
  onOpenChange: (open: boolean) => void
}

function DeleteConfirmation({ skill, agentCount, wsId, setDeleting, ...props }: DeleteConfirmationProps) {
  const { t } = useT('skills')
  const client = useQueryClient()
  const paths = useWorkspacePaths()
  const { replace } = useNavigation()
  // Runs when the user confirms. The flag is set before the request, so there is no moment when
  // the skill can be reported as missing while the parent doesn't know why.
  const confirm = async () => {
    setDeleting(true)
    try {
      await api.deleteSkill(skill.id)
    } catch (error) {
      // Lets the parent treat a 404 as a missing skill again. The error is thrown on so that the
      // question learns of the failure, and the steps below don't run, so the draft is kept.
      setDeleting(false)
      throw error
    }
    // Replaces the history entry instead of adding one, so that going back doesn't lead to the
    // deleted skill. The draft and the cached lists are cleared only after this call, and
    // `setDeleting` isn't reset, because the page is being left.
    replace(paths.skills())
    useSkillDrafts.getState().discard(skill.id)
    refreshSkillsAndAgents(client, wsId)
    toast.success(t(($) => $.detail.toast_deleted))
  }
  return (
    <DeleteSkillsQuestion
      {...props}
      skills={[{ name: skill.name, agentCount }]}
      failure={t(($) => $.detail.toast_delete_failed)}
      onConfirm={confirm}
    />
  )
}
