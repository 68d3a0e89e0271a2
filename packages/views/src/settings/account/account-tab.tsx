import { api } from '@quorvel/core/api/client.ts'
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { receiveUser } from '@quorvel/core/auth/receive-user.ts'
import { refresh } from '@quorvel/core/cache/entries.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { getCurrentWsId } from '@quorvel/core/platform/workspace-identity.ts'
import type { User } from '@quorvel/core/types/user.ts'
import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Textarea } from '@quorvel/ui/components/textarea.tsx'
import { useQueryClient } from '@tanstack/react-query'
import { AvatarUploadControl } from '../../actors/avatar-upload/avatar-upload-control.tsx'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { AutoSaveState } from '../auto-save/auto-save-state.tsx'
import type { AutoSaveStatus } from '../auto-save/auto-saver.ts'
import { OutdatedText } from '../auto-save/outdated-text.tsx'
import { TextLength } from '../auto-save/text-length.tsx'
import { useAutoSavedText } from '../auto-save/use-auto-saved-text.ts'
import { SettingsCard } from '../blocks/settings-card.tsx'
import { SettingsRow } from '../blocks/settings-row.tsx'
import { SettingsTab } from '../blocks/settings-tab.tsx'
import { DingTalkSection } from './dingtalk-section.tsx'
import { PasswordSection } from './password-section.tsx'

/** Settings for the user's profile and sign-in. */
export default function AccountTab() {
  const { t } = useT('settings')
  const user = useAuthStore((state) => state.user)
  if (!user) return null
  return (
    <SettingsTab title={t(($) => $.page.tabs.profile)} description={user.email} scope="account">
      <SettingsCard>
        <AvatarRow user={user} />
        <NameRow user={user} />
        <AboutRow user={user} />
      </SettingsCard>
      <PasswordSection hasPassword={user.has_password === true} />
      <DingTalkSection isBound={user.dingtalk_bound === true} />
    </SettingsTab>
  )
}

type Profile = Pick<User, 'name' | 'avatar_url' | 'profile_description'>

function useSaveProfile() {
  const cache = useQueryClient()
  return async (patch: Partial<Profile>): Promise<void> => {
    receiveUser(await api.updateMe(patch), Object.keys(patch) as (keyof Profile)[])
    const ws = getCurrentWsId()
    if (ws) refresh(cache, workspaceKeys.members(ws))
  }
}

function AvatarRow({ user }: { user: User }) {
  const { t } = useT('settings')
  const report = useReportedChange()
  const saveProfile = useSaveProfile()
  const save = async (avatar_url: string | null): Promise<boolean> => {
    return report(
      () => saveProfile({ avatar_url }),
      t(($) => $.account.toast_avatar_failed),
    )
  }
  return (
    <SettingsRow anchor="avatar" label={t(($) => $.account.avatar_label)}>
      <AvatarUploadControl
        name={user.name}
        value={user.avatar_url}
        size={48}
        onUploaded={save}
        onClear={() => void save(null)}
      />
    </SettingsRow>
  )
}

/** Shows the label of a row and, next to it, whether its text has been saved. */
const SavingLabel = ({ text, status }: { text: string; status: AutoSaveStatus }) => (
  <span className="flex items-center gap-2">
    {text}
    <AutoSaveState status={status} />
  </span>
)

function NameRow({ user }: { user: User }) {
  const { t } = useT('settings')
  const saveProfile = useSaveProfile()
  const text = useAutoSavedText({
    savedValue: user.name,
    resetKey: `${user.id}:name`,
    onSave: (name) => saveProfile({ name }),
    isRequired: true,
    maxLength: 100,
  })
  const label = t(($) => $.account.name_label)
  return (
    <SettingsRow anchor="name" label={<SavingLabel text={label} status={text.status} />} size="text">
      <div>
        <Input {...text.field} aria-label={label} autoComplete="name" />
        <TextLength text={text} />
      </div>
    </SettingsRow>
  )
}

function AboutRow({ user }: { user: User }) {
  const { t } = useT('settings')
  const saveProfile = useSaveProfile()
  const text = useAutoSavedText({
    savedValue: user.profile_description ?? '',
    resetKey: `${user.id}:about`,
    onSave: (about) => saveProfile({ profile_description: about }),
    maxLength: 2000,
  })
  const label = t(($) => $.account.profile_description_label)
  return (
    <SettingsRow
      anchor="about"
      label={<SavingLabel text={label} status={text.status} />}
      description={t(($) => $.account.profile_description_hint)}
      size="text"
      align="start"
    >
      <div>
        <Textarea {...text.field} aria-label={label} />
        <TextLength text={text} />
        <OutdatedText text={text} />
      </div>
    </SettingsRow>
  )
}
