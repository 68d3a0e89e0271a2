/*
 * Collects the fields of a new project in a dialog and submits them through
 * `useCreateProjectForm`. That hook owns the values: each control reads from `form` or
 * `form.fields` and reports back through `change` or a setter, and the dialog itself keeps only
 * the first texts of its two editors. The send key, the shortcut in the title, the description
 * editor and the button all end in the same `form.submit`. While it runs, `isSubmitting` marks the
 * dialog as busy and changes the button. `IconChoice` and `LeadChoice` are the two controls that
 * need some logic of their own.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { memberListOptions } from '@quorvel/core/workspace/members.ts'
import { useCurrentWorkspace } from '@quorvel/core/workspace/current-workspace.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Dialog, DialogContent, DialogFooter, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { EmojiPicker } from '@quorvel/ui/components/emoji/emoji-picker.tsx'
import { PillButton } from '@quorvel/ui/components/pill-button.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { useQuery } from '@tanstack/react-query'
import { ChevronRight, User } from 'lucide-react'
import { useRef, useState } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { ContentEditor } from '../../editor/content-editor.tsx'
import { TitleEditor, type TitleEditorHandle } from '../../editor/title-editor.tsx'
import { ActionShortcutKeycaps } from '../../layout/keycaps/action-shortcut-keycaps.tsx'
import type { ModalProps } from '../../modals/modal-props.ts'
import { modalText } from '../../modals/modal-text.ts'
import { handleSendKey } from '../../modals/send-key.ts'
import { ProjectAccessDraftPicker } from '../access/project-access-draft-picker.tsx'
import { ProjectIcon } from '../components/project-icon.tsx'
import { CreateResourcesField } from '../create/create-resources.tsx'
import { useCreateProjectForm } from '../create/use-create-project-form.ts'
import { WorkflowPill } from '../create/workflow-pill.tsx'
import { LeadMenu } from '../fields/lead-picker.tsx'
import { ProjectDueDatePicker, ProjectStartDatePicker } from '../fields/project-date-pickers.tsx'
import {
  ProjectPriorityLabel,
  ProjectPriorityMenu,
  ProjectStatusLabel,
  ProjectStatusMenu,
} from '../fields/project-value-menus.tsx'
import { ProjectFolderField } from '../folders-extension.ts'

/**
 * One shared array, so that the fallback is the same object on every render. A literal `[]` in the
 * component would be a new value each time and would look like a change to anything that compares
 * by identity. The type `never[]` lets it stand in for both the members and the member ids.
 */
const noMembers: never[] = []

/** Dialog to create a project. Closing it keeps the fields as a draft. */
export default function CreateProjectModal({ open, onClose, onOpenChangeComplete, data }: ModalProps) {
  const { t } = useT('modals')
  const workspace = useCurrentWorkspace()
  // The dialog can be opened for a certain folder. An empty folder id becomes null here, so the
  // form sees a single value for "no folder". The form also gets `onClose`, so it can close the
  // dialog itself.
  const form = useCreateProjectForm(modalText(data, 'folderId') || null, onClose)
  // `change` takes just the fields that differ, and can set several at once, as the access picker
  // does with `visibility` and `memberIds`. The workflow, the folder and the code are read from
  // `form` itself and have their own setters or object.
  const { fields, change, isSubmitting } = form
  const title = useRef<TitleEditorHandle>(null)
  // Until the list has loaded, `data` is undefined and the access picker works with an empty list
  // of members.
  const { data: members = noMembers } = useQuery(memberListOptions(useWorkspaceId()))
  // The state is never set again, so it keeps the title of the first render, which may come from a
  // draft. The editor takes it as its default value and from then on holds its own text. Passing
  // `fields.title` instead would hand the editor a new default after every key.
  const [initialTitle] = useState(fields.title)
  // Frozen for the same reason as the title. The description reaches the form up to 100 ms late
  // because of the debounce, and `flushPendingOnUnmount` is there so that the last words are not
  // lost when the dialog closes within that time.
  const [initialDescription] = useState(fields.description)
  // `isChanged` is constantly false because the fields survive closing, so there is nothing to
  // warn about. Enter in the title moves on to the description through `form.editorRef`, whereas
  // the shortcut submits from there directly.
  return (
    <Dialog
      open={open}
      isChanged={false}
      isBusy={isSubmitting}
      onOpenChange={(isOpen) => !isOpen && onClose()}
      onOpenChangeComplete={onOpenChangeComplete}
    >
      <DialogContent
        className="flex max-h-[min(46rem,calc(100vh-4rem))] flex-col gap-0 p-0 sm:max-w-2xl"
        initialFocus={() => {
          // The title is focused by hand through its handle. Returning false then tells the dialog
          // not to move the focus itself, which could otherwise put it on another control.
          title.current?.focus()
          return false
        }}
        // The next keys are meant for the page of the new project.
        finalFocus={() => (form.isCreated.current ? document.body : true)}
        onKeyDown={(event) => handleSendKey(event, form.submit)}
      >
        <header className="flex h-13 flex-none items-center gap-1 pt-2 pr-14 pl-5 text-label">
          <span className="truncate font-normal text-muted-foreground">{workspace?.name}</span>
          <ChevronRight size={14} aria-hidden className="flex-none text-faint-foreground" />
          <DialogTitle className="flex-none text-label">{t(($) => $.create_project.title)}</DialogTitle>
        </header>
        <div className="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto overscroll-contain px-5 pb-4">
          <div className="flex items-start gap-2.5">
            <IconChoice icon={fields.icon} onChange={(icon) => change({ icon })} />
            <TitleEditor
              ref={title}
              defaultValue={initialTitle}
              placeholder={t(($) => $.create_project.name_placeholder)}
              className="min-w-0 flex-1 pt-0.5 text-title wrap-anywhere"
              onChange={(text) => change({ title: text })}
              onSubmit={() => form.editorRef.current?.focus()}
              onSubmitShortcut={form.submit}
            />
          </div>
          <ContentEditor
            ref={form.editorRef}
            defaultValue={initialDescription}
            placeholder={t(($) => $.create_project.description_placeholder)}
            ariaLabel={t(($) => $.create_project.description_placeholder)}
            className="min-h-16"
            debounceMs={100}
            flushPendingOnUnmount
            keepsEndSpace
            onUpdate={(description) => change({ description })}
            onSubmit={form.submit}
          />
          <div className="flex flex-wrap gap-1.5">
            <ProjectStatusMenu
              value={fields.status}
              onChange={(status) => change({ status })}
              triggerRender={
                <PillButton>
                  <ProjectStatusLabel status={fields.status} />
                </PillButton>
              }
            />
            <ProjectPriorityMenu
              value={fields.priority}
              onChange={(priority) => change({ priority })}
              triggerRender={
                <PillButton>
                  <ProjectPriorityLabel priority={fields.priority} />
                </PillButton>
              }
            />
            <LeadChoice form={form} />
            <ProjectStartDatePicker
              startDate={fields.startDate ?? null}
              onUpdate={({ start_date: day }) => change({ startDate: day ?? undefined })}
              triggerRender={<PillButton />}
            />
            <ProjectDueDatePicker
              dueDate={fields.dueDate ?? null}
              onUpdate={({ due_date: day }) => change({ dueDate: day ?? undefined })}
              triggerRender={<PillButton />}
            />
            <WorkflowPill value={form.workflowId} onChange={form.setWorkflowId} />
            <ProjectAccessDraftPicker
              visibility={fields.visibility ?? 'workspace'}
              memberIds={fields.memberIds ?? noMembers}
              leadId={form.leadId}
              members={members}
              onChange={(visibility, memberIds) => change({ visibility, memberIds })}
            />
            <ProjectFolderField value={form.folderId} onChange={form.setFolderId} />
          </div>
          <CreateResourcesField code={form.code} />
        </div>
        <DialogFooter className="mx-0 mb-0 flex-none">
          <Button loading={isSubmitting} disabled={!form.canSubmit} onClick={form.submit}>
            {isSubmitting ? t(($) => $.create_project.submitting) : t(($) => $.create_project.submit)}
            {!isSubmitting && <ActionShortcutKeycaps action="send" className="max-sm:hidden" />}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

/**
 * Shows the current icon as a button that opens the emoji picker. It stores only whether the
 * popover is open. The icon itself stays in the form, so the button changes when the form passes
 * the new value down.
 */
function IconChoice({ icon, onChange }: { icon: string; onChange: (icon: string) => void }) {
  const { t } = useT('modals')
  const [isOpen, setOpen] = useState(false)
  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <PopoverTrigger
        aria-label={t(($) => $.create_project.icon)}
        className="grid size-7 flex-none place-items-center rounded-sm hover:bg-accent data-popup-open:bg-accent"
      >
        <ProjectIcon project={{ icon }} size="md" />
      </PopoverTrigger>
      <PopoverContent align="start" className="w-auto p-0">
        <EmojiPicker
          onSelect={(chosen) => {
            onChange(chosen)
            // The popover is controlled by `isOpen`, so a choice inside it doesn't close it unless
            // the state is set here.
            setOpen(false)
          }}
        />
      </PopoverContent>
    </Popover>
  )
}

/**
 * Lets the person choose a lead and shows the choice in a pill. Its parameter type is derived from
 * the form hook, so a renamed field there shows up here as a type error.
 */
function LeadChoice({ form: { fields, change } }: { form: ReturnType<typeof useCreateProjectForm> }) {
  const { t } = useT('modals')
  const { getActorName } = useActorName()
  const { leadType: type, leadId: id } = fields
  // The menu uses the names of the project record (`lead_type`, `lead_id`) and the form uses
  // `leadType` and `leadId`, so they are translated in both directions. Type and id are changed in
  // one call, so the form never holds the type of one lead with the id of another. With only one
  // of them set, the pill falls back to the icon and the general label.
  return (
    <LeadMenu
      lead={{ lead_type: type, lead_id: id }}
      onChange={({ lead_type: leadType, lead_id: leadId }) => change({ leadType, leadId })}
      triggerRender={
        <PillButton>
          {type && id ? (
            <>
              <ActorAvatar actorType={type} actorId={id} size="xs" profileLink={false} />
              <span className="max-w-32 truncate">{getActorName(type, id)}</span>
            </>
          ) : (
            <>
              <User size={14} className="flex-none" />
              {t(($) => $.create_project.lead)}
            </>
          )}
        </PillButton>
      }
    />
  )
}
