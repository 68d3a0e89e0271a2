/*
 * Puts the workspace's settings together and decides by the user's role what can be edited. Admin
 * roles can change the logo, the texts and the issue prefix, while the slug, the private projects
 * and deletion are reserved for owners. The workspace is passed down as a prop, and changes to the
 * logo and the texts go out through `updateWorkspace` with the query client. The three texts share
 * one component that saves by itself, and the logo is saved as soon as its upload is done.
 */
import { isAdminRole } from '@quorvel/core/agents/permissions.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { useCurrentWorkspace } from '@quorvel/core/workspace/current-workspace.ts'
import { useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { updateWorkspace } from '@quorvel/core/workspace/update-workspace.ts'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Textarea } from '@quorvel/ui/components/textarea.tsx'
import { useQueryClient } from '@tanstack/react-query'
import { AvatarUploadControl } from '../../actors/avatar-upload/avatar-upload-control.tsx'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { WorkspaceAvatar } from '../../workspace/workspace-avatar.tsx'
import { AutoSaveState } from '../auto-save/auto-save-state.tsx'
import { OutdatedText } from '../auto-save/outdated-text.tsx'
import { TextLength } from '../auto-save/text-length.tsx'
import { useAutoSavedText } from '../auto-save/use-auto-saved-text.ts'
import { SettingsCard } from '../blocks/settings-card.tsx'
import { SettingsReadOnlyNotice } from '../blocks/settings-read-only-notice.tsx'
import { SettingsRow } from '../blocks/settings-row.tsx'
import { SettingsSection } from '../blocks/settings-section.tsx'
import { SettingsTab } from '../blocks/settings-tab.tsx'
import { IssuePrefixSection } from './issue-prefix-section.tsx'
import { PrivateProjectsSection } from './private-projects-section.tsx'
import { ReadOnlyText } from './read-only-text.tsx'
import { SlugSection } from './slug-section.tsx'
import { WorkspaceExits } from './workspace-exits.tsx'

/** Settings tab for the workspace's name, URL and issue prefix, and for leaving or deleting it. */
export default function WorkspaceTab() {
  const workspace = useCurrentWorkspace()
  // Remounts the fields when the workspace changes. Unmounting them saves text that was being edited.
  return workspace ? <WorkspaceSettings key={workspace.id} workspace={workspace} /> : null
}

function WorkspaceSettings({ workspace }: { workspace: Workspace }) {
  const { t } = useT('settings')
  const { role } = useCurrentMember(workspace.id)
  // Without a role nothing can be edited, but the read-only notice is held back as well, so nobody
  // is told that they lack rights before their role is known.
  const canEdit = isAdminRole(role)
  // Stricter than `canEdit`: an admin who isn't the owner sees the slug as text and gets no delete
  // button.
  const isOwner = role === 'owner'
  return (
    <SettingsTab title={t(($) => $.page.tabs.workspace)} scope="workspace">
      {role && !canEdit && <SettingsReadOnlyNotice wsId={workspace.id} />}
      <SettingsCard>
        <SettingsRow label={t(($) => $.workspace.logo_label)}>
          {canEdit ? (
            <LogoControl workspace={workspace} />
          ) : (
            <WorkspaceAvatar name={workspace.name} avatarUrl={workspace.avatar_url} radius="lg" className="size-12" />
          )}
        </SettingsRow>
      </SettingsCard>
      <TextSection workspace={workspace} field="name" canEdit={canEdit} isRequired />
      <TextSection workspace={workspace} field="description" canEdit={canEdit} />
      <TextSection workspace={workspace} field="context" canEdit={canEdit} />
      <SlugSection workspace={workspace} canEdit={isOwner} />
      <IssuePrefixSection workspace={workspace} canEdit={canEdit} />
      {isOwner && <PrivateProjectsSection />}
      <WorkspaceExits workspace={workspace} isOwner={isOwner} />
    </SettingsTab>
  )
}

function LogoControl({ workspace }: { workspace: Workspace }) {
  const { t } = useT('settings')
  const report = useReportedChange()
  const cache = useQueryClient()
  // Called with the address of the uploaded image. The result tells the upload control whether the
  // workspace was really updated, since the upload can succeed and this second request still fail.
  const save = async (avatar_url: string): Promise<boolean> => {
    return report(
      () => updateWorkspace(cache, workspace.id, { avatar_url }),
      t(($) => $.workspace.toast_logo_failed),
    )
  }
  return (
    <AvatarUploadControl
      variant="workspace"
      name={workspace.name}
      value={workspace.avatar_url}
      size={48}
      textIconEnabled
      onUploaded={save}
    />
  )
}

interface TextSectionProps {
  workspace: Workspace
  /**
   * The value is used as the property of the workspace, the key of the patch, the key in
   * `LONGEST`, the section's anchor and the start of the label's translation key. A new field
   * needs an entry in each of these places.
   */
  field: 'name' | 'description' | 'context'
  canEdit: boolean
  isRequired?: boolean
}

/**
 * Longest text that is saved, in characters. A longer one stays in the field and is counted, for
 * example as "2003 / 2000", but isn't sent until it has been shortened.
 */
const LONGEST = { name: 100, description: 2000, context: 20_000 }

function TextSection({ workspace, field, canEdit, isRequired }: TextSectionProps) {
  const { t } = useT('settings')
  const cache = useQueryClient()
  // A missing value becomes an empty text, so the field has a string to start from and
  // `ReadOnlyText` can say that nothing is set.
  const savedValue = workspace[field] ?? ''
  // The key joins workspace and field, as in "w1:description", so no two texts share one. `onSave`
  // sends a patch with just this field, which leaves a colleague's change to another field alone.
  const text = useAutoSavedText({
    savedValue,
    resetKey: `${workspace.id}:${field}`,
    onSave: (value) => updateWorkspace(cache, workspace.id, { [field]: value }),
    isRequired,
    maxLength: LONGEST[field],
    enabled: canEdit,
  })
  const label = t(($) => $.workspace[`${field}_label`])
  // The same props go to the single-line input for the name and to the text area for the other
  // two. The label comes last, so it wins over one from `text.field`.
  const props = { ...text.field, 'aria-label': label }
  return (
    <SettingsSection
      anchor={field}
      title={label}
      description={field === 'context' ? t(($) => $.workspace.context_hint) : undefined}
      action={<AutoSaveState status={text.status} />}
    >
      <div className="mt-2">
        {!canEdit ? (
          <ReadOnlyText text={savedValue} />
        ) : field === 'name' ? (
          <Input {...props} />
        ) : (
          <Textarea {...props} className={field === 'context' ? 'min-h-32' : undefined} />
        )}
        {canEdit && <TextLength text={text} />}
        <OutdatedText text={text} />
      </div>
    </SettingsSection>
  )
}
