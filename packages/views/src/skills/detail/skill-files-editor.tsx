/*
 * Lays out the files view of a skill: a column with SKILL.md, the supporting files and the control
 * for adding one, beside the header and viewer of the selected file. The components here keep no
 * state. Selection, mode, the adding flag and the text arrive as props, and user actions go back
 * through callbacks, so the parent must pass new values in before anything changes on screen.
 * `canEdit` decides whether the actions that change files are offered and whether the viewer is
 * read-only.
 */
import { showExactly } from '@quorvel/core/lib/show-exactly.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { SKILL_MD } from '@quorvel/core/skills/archive/archive-members.ts'
import type { SkillHead } from '@quorvel/core/skills/archive/frontmatter.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Segmented } from '@quorvel/ui/components/segmented.tsx'
import { moveBetweenTabs } from '@quorvel/ui/lib/move-between-tabs.ts'
import { Plus, Trash2 } from 'lucide-react'
import { useId, useMemo } from 'react'
import { AddFileInline, useValidateNewFilePath } from './add-file-inline.tsx'
import { FileTree, type FileTreeActions } from './file-tree.tsx'
import { FileViewer, hasPreview, type FileMode } from './file-viewer.tsx'

export interface SkillFilesEditorProps {
  /** The paths of all files, with SKILL.md first. */
  filePaths: readonly string[]
  selectedPath: string
  /**
   * The text of the file at `selectedPath`. Both must change together, because the viewer is keyed
   * by the path and takes this text as its content.
   */
  selectedContent: string
  skill: SkillHead
  mode: FileMode
  canEdit: boolean
  isAddingFile: boolean
  /** Focuses the editor, because the user has chosen to edit the selected file. */
  focusEditor: boolean
  onSelectPath: (path: string) => void
  onModeChange: (mode: FileMode) => void
  onStartAddFile: () => void
  onAddFile: (path: string) => void
  onCancelAddFile: () => void
  onDeleteFile: (path: string) => void
  onRenameFile: (from: string, to: string) => void
  onEditFile: (path: string) => void
  onContentChange: (text: string) => void
  onFocusHandled: () => void
}

/**
 * Defined outside the component, so that the first tree gets the same array on each render.
 */
const onlySkillMd = [SKILL_MD]
const caption = 'flex h-7 items-center gap-1.5 px-2.5 text-caption font-medium text-muted-foreground'

/** Shows the skill's file tree next to the selected file. */
export function SkillFilesEditor(props: SkillFilesEditorProps) {
  const { filePaths, selectedPath, canEdit, isAddingFile, onSelectPath } = props
  const { t } = useT('skills')
  const validatePath = useValidateNewFilePath()
  const prefix = useId()
  // Filters by name rather than by position, so SKILL.md stays out of this group wherever it
  // stands in the list. The length of the result is also the count in the heading.
  const supporting = useMemo(() => filePaths.filter((path) => path !== SKILL_MD), [filePaths])
  // `aria-owns` is a list of ids separated by spaces, so a path with a space would break into two
  // ids if it weren't encoded. For example, `docs/my notes.md` becomes the prefix followed by
  // `docs%2Fmy%20notes.md`. The prefix comes from `useId` and keeps these ids apart from those of
  // another editor on the same page.
  const tabIdOf = (path: string) => prefix + encodeURIComponent(path)
  // Without edit permission the trees get `undefined` instead of handlers for editing, renaming
  // and deleting.
  const actions: FileTreeActions | undefined = canEdit
    ? {
        onEdit: props.onEditFile,
        onRename: props.onRenameFile,
        onDelete: props.onDeleteFile,
        validatePath,
        reservedPath: SKILL_MD,
      }
    : undefined
  // Shared by both trees, which together act as one tab list. The `tablist` element builds its
  // `aria-owns` with the same `tabIdOf`, so the ids it refers to and the ids given to the tabs
  // must keep coming from this one function.
  const tree = { selectedPath, onSelect: onSelectPath, tabIdOf, actions }
  return (
    <div className="@container flex min-h-0 flex-1 flex-col">
      <div className="flex min-h-0 flex-1 flex-col @lg:flex-row">
        {/* An empty `tablist` that refers to its tabs. It can't contain them, because there are folders and buttons between them. */}
        <div
          role="tablist"
          aria-orientation="vertical"
          aria-label={t(($) => $.detail.files.list_aria)}
          aria-owns={filePaths.map(tabIdOf).join(' ')}
        />
        <div
          role="presentation"
          onKeyDown={moveBetweenTabs}
          className="max-h-2/5 flex-none overflow-y-auto border-border p-2 @max-lg:border-b @lg:max-h-none @lg:w-52 @lg:border-r @3xl:w-64"
        >
          <h2 className={caption}>{t(($) => $.detail.files.main)}</h2>
          <FileTree {...tree} filePaths={onlySkillMd} />
          <h2 className={`mt-3 ${caption}`}>{t(($) => $.detail.files.supporting, { count: supporting.length })}</h2>
          {supporting.length > 0 ? (
            <FileTree {...tree} filePaths={supporting} />
          ) : (
            !isAddingFile && (
              <p className="px-2.5 py-1 text-label font-normal text-muted-foreground">
                {t(($) => $.detail.files.supporting_empty)}
              </p>
            )
          )}
          {canEdit &&
            (isAddingFile ? (
              <AddFileInline existingPaths={filePaths} onAdd={props.onAddFile} onCancel={props.onCancelAddFile} />
            ) : (
              <Button variant="ghost" size="sm" className="mt-1 w-full justify-start" onClick={props.onStartAddFile}>
                <Plus />
                {t(($) => $.detail.files.add_file)}
              </Button>
            ))}
        </div>
        <OpenFile {...props} />
      </div>
    </div>
  )
}

/**
 * Shows the selected file's path and controls above its viewer. The mode switch depends on the
 * current text as well as the path, so it can appear or vanish while the user types. SKILL.md gets
 * no delete button. Because the viewer's `key` is the path, selecting another file mounts a new
 * viewer instead of carrying state over from the previous file. Renaming the selected file has the
 * same effect.
 */
function OpenFile({
  selectedPath,
  selectedContent,
  skill,
  mode,
  canEdit,
  focusEditor,
  onModeChange,
  onDeleteFile,
  onContentChange,
  onFocusHandled,
}: SkillFilesEditorProps) {
  const { t } = useT('skills')
  return (
    <div className="flex min-h-0 min-w-0 flex-1 flex-col">
      <div className="flex min-h-10 flex-none items-center gap-2 border-b border-border py-1 pr-2 pl-4">
        <span className="min-w-0 flex-1 font-mono text-label font-normal wrap-anywhere">
          {showExactly(selectedPath)}
        </span>
        {hasPreview(selectedPath, selectedContent) && (
          <Segmented
            label={t(($) => $.detail.files.mode_aria)}
            value={mode}
            onChange={onModeChange}
            options={[
              { value: 'preview', label: t(($) => $.detail.files.mode_preview) },
              {
                value: 'raw',
                label: canEdit ? t(($) => $.detail.files.mode_edit) : t(($) => $.detail.files.mode_raw),
              },
            ]}
          />
        )}
        {canEdit && selectedPath !== SKILL_MD && (
          <IconButton label={t(($) => $.detail.delete_file)} onClick={() => onDeleteFile(selectedPath)}>
            <Trash2 />
          </IconButton>
        )}
      </div>
      <div className="min-h-0 flex-1">
        <FileViewer
          key={selectedPath}
          path={selectedPath}
          content={selectedContent}
          skill={skill}
          mode={mode}
          readOnly={!canEdit}
          takeFocus={focusEditor}
          onChange={onContentChange}
          onFocusHandled={onFocusHandled}
        />
      </div>
    </div>
  )
}
