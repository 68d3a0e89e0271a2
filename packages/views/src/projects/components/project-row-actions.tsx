/*
 * Builds the menu entries for one project, together with the dialogs that some of them open.
 * `useProjectActions` returns the two separately so that a caller can place the entries in any
 * menu and the dialogs beside it; `ProjectRowActions` does this for a row or card. Rights come in
 * as props and only decide what is shown. The state of the dialogs lives in the hook, so it
 * outlasts the menu.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useCreatePin, useDeletePin } from '@quorvel/core/pins/pin-data.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { DropdownMenuItem, DropdownMenuSeparator } from '@quorvel/ui/components/dropdown-menu.tsx'
import { copyText, copyTextAndHtml } from '@quorvel/ui/lib/clipboard.ts'
import { titleLinkPayload } from '@quorvel/ui/lib/title-link.ts'
import { Archive, ArchiveRestore, ExternalLink, Link, Link2, Pencil, Pin, PinOff, Trash2 } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { CollectionRowMenu, type CollectionRowMenuProps } from '../../layout/collection-list/collection-row-menu.tsx'
import { useModalStore } from '../../modals/modal-store.ts'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { useIntentNavigate } from '../../navigation/use-intent-navigate.ts'
import { toastCopied } from '../../platform/toast-copied.ts'
import { ProjectFolderItems } from '../folders-extension.ts'
import { DeleteProjectsDialog } from './delete-projects-dialog.tsx'
import { useArchiveProjects } from './use-archive-projects.tsx'
import { useRestoreProjects } from './use-restore-projects.ts'

interface ProjectActionsOptions {
  project: Project
  pinned: boolean
  canDelete: boolean
  /** True for guests. Leaves out everything that changes the project. */
  readOnly: boolean
  /** Additional menu items before and after the standard ones. */
  leading?: ReactNode
  /**
   * Also shown to guests, whereas `leading` is left out for them.
   */
  trailing?: ReactNode
  /**
   * Returns the path for the action that copies the title as a link. Set on the project's own page, so that the link
   * leads to the open tab.
   */
  ownPath?: () => string
  /**
   * Passed to the delete dialog, so it runs after a successful deletion but not if the project is
   * archived instead.
   */
  onDeleted?: () => void
}

/**
 * Returns the actions of a project as menu items, and the dialogs that they open. Render the dialogs outside the menu,
 * because it unmounts its items when it closes.
 */
export function useProjectActions({
  project,
  pinned,
  canDelete,
  readOnly,
  leading,
  trailing,
  ownPath,
  onDeleted,
}: ProjectActionsOptions): { items: ReactNode; dialogs: ReactNode } {
  const { id, title, archived_at: archivedAt } = project
  const { t } = useT('projects')
  const { t: ofCommon } = useT('common')
  const { t: ofLayout } = useT('layout')
  const navigate = useIntentNavigate()
  const { getShareableUrl } = useNavigationActions()
  // The normal path of the project. The plain link and the new tab use it, and the title link does
  // so unless `ownPath` is set.
  const path = useWorkspacePaths().projectDetail(id)
  const { mutate: pin } = useCreatePin()
  const { mutate: unpin } = useDeletePin()
  // The returned dialog has to be rendered too, see `dialogs` below. The same function serves the
  // menu entry and the offer in the delete dialog.
  const { requestArchive, dialog: archiveDialog } = useArchiveProjects()
  const restore = useRestoreProjects()
  // Kept here and not in the menu entry, which is gone as soon as the menu closes after the click.
  const [isDeleteOpen, setDeleteOpen] = useState(false)

  const copyLink = () =>
    toastCopied(
      copyText(getShareableUrl(path)),
      ofLayout(($) => $.rail.link_copied),
    )
  const copyTitleAsLink = () => {
    // `ownPath` is called at the time of the click, so the link leads to the tab that is open then
    // and not to the one from the last render. The text and HTML forms are copied together, and
    // the place of pasting decides which one is used.
    const { text, html } = titleLinkPayload(title, getShareableUrl(ownPath?.() ?? path))
    void toastCopied(
      copyTextAndHtml(text, html),
      t(($) => $.detail.toast_title_link_copied),
      t(($) => $.detail.toast_title_link_copy_failed),
    )
  }
  // Shared by both menus below. Pinning is the one entry in it that guests don't get.
  const readingItems = (
    <>
      {/* The sidebar of guests shows no pins. */}
      {!readOnly && (
        <DropdownMenuItem
          onClick={() =>
            pinned ? unpin({ itemType: 'project', itemId: id }) : pin({ item_type: 'project', item_id: id })
          }
        >
          {pinned ? <PinOff /> : <Pin />}
          {pinned ? t(($) => $.page.unpin) : t(($) => $.page.pin)}
        </DropdownMenuItem>
      )}
      <DropdownMenuItem onClick={() => void copyLink()}>
        <Link />
        {ofLayout(($) => $.rail.copy_link)}
      </DropdownMenuItem>
      <DropdownMenuItem onClick={copyTitleAsLink}>
        <Link2 />
        {t(($) => $.detail.copy_title_as_link)}
      </DropdownMenuItem>
    </>
  )
  // On the project's own page, where `ownPath` is set, this is false, and React renders nothing
  // for it.
  const openInNewTab = !ownPath && (
    <DropdownMenuItem onClick={() => navigate(path, 'foreground-tab', title)}>
      <ExternalLink />
      {ofCommon(($) => $.navigation.open_in_new_tab)}
    </DropdownMenuItem>
  )
  // Guests get a separate, shorter menu, in which `canDelete` has no effect. In the full menu,
  // `archived_at` decides between restoring and archiving, so exactly one of the two appears, and
  // deleting is added only with `canDelete`. A new entry that changes the project belongs in the
  // second branch.
  const items = readOnly ? (
    <>
      {openInNewTab}
      {readingItems}
      {trailing}
    </>
  ) : (
    <>
      {leading && (
        <>
          {leading}
          <DropdownMenuSeparator />
        </>
      )}
      <DropdownMenuItem onClick={() => useModalStore.getState().open('project-rename', { projectId: id, title })}>
        <Pencil />
        {t(($) => $.page.rename)}
      </DropdownMenuItem>
      {openInNewTab}
      <ProjectFolderItems project={project} />
      <DropdownMenuSeparator />
      {readingItems}
      <DropdownMenuSeparator />
      {archivedAt ? (
        <DropdownMenuItem onClick={() => void restore(project)}>
          <ArchiveRestore />
          {t(($) => $.page.restore)}
        </DropdownMenuItem>
      ) : (
        <DropdownMenuItem onClick={() => void requestArchive([project])}>
          <Archive />
          {t(($) => $.page.archive)}
        </DropdownMenuItem>
      )}
      {canDelete && (
        <DropdownMenuItem variant="destructive" onClick={() => setDeleteOpen(true)}>
          <Trash2 />
          {t(($) => $.page.delete)}
        </DropdownMenuItem>
      )}
      {trailing}
    </>
  )
  // The offer to archive is passed in regardless of the project's state; the delete dialog hides
  // it if the project is already archived. `archiveDialog` is rendered next to the delete dialog
  // and not inside it, so it doesn't depend on that one being open.
  const dialogs = (
    <>
      <DeleteProjectsDialog
        rows={[project]}
        open={isDeleteOpen}
        onOpenChange={setDeleteOpen}
        onDeleted={onDeleted}
        onArchiveInstead={() => void requestArchive([project], { immediate: true })}
      />
      {archiveDialog}
    </>
  )
  // Both parts have to be rendered. With the items alone, the entry for deleting would set its
  // state but show no dialog.
  return { items, dialogs }
}

export interface ProjectRowActionsProps extends ProjectActionsOptions, Pick<CollectionRowMenuProps, 'triggerHidden'> {}

/** The menu of a project's row or card. Opens by its button or a right-click. */
export function ProjectRowActions({ triggerHidden, ...options }: ProjectRowActionsProps) {
  const { t } = useT('projects')
  // Called outside `CollectionRowMenu`, so that the state and the dialogs remain when the menu
  // closes and unmounts its items.
  const { items, dialogs } = useProjectActions(options)
  return (
    <>
      <CollectionRowMenu label={t(($) => $.page.row_menu)} contentClassName="w-auto" triggerHidden={triggerHidden}>
        {items}
      </CollectionRowMenu>
      {dialogs}
    </>
  )
}
