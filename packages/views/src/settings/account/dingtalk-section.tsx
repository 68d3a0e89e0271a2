/*
 * Renders one settings row whose label and button depend on `isBound`, which the parent passes in.
 * Binding leaves the app: the values from the config store and the current place are turned into
 * an address, which is then opened. Unbinding stays here: the request runs inside `run`, which
 * also drives the loading state of the button, and its result goes to `receiveUser`.
 */
import { api } from '@quorvel/core/api/client.ts'
import { receiveUser } from '@quorvel/core/auth/receive-user.ts'
import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { toast } from 'sonner'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { openExternal } from '../../platform/open-external.ts'
import { useSingleChange } from '../../platform/use-single-change.ts'
import { SettingsCard } from '../blocks/settings-card.tsx'
import { SettingsRow } from '../blocks/settings-row.tsx'
import { SettingsSection } from '../blocks/settings-section.tsx'
import { dingTalkBindingAddress } from './dingtalk-binding.ts'

/** Connects the user's DingTalk account for signing in. Hidden if the server doesn't support it. */
export function DingTalkSection({ isBound }: { isBound: boolean }) {
  const { t } = useT('settings')
  const { isRunning: isUnbinding, run } = useSingleChange()
  const { pathname, searchParams, getShareableUrl } = useNavigation()
  const clientId = useConfigStore((state) => state.dingTalkClientId)
  const authorizeUrl = useConfigStore((state) => state.dingTalkAuthorizeUrl)
  const redirectUri = useConfigStore((state) => state.dingTalkRedirectUri)
  const scope = useConfigStore((state) => state.dingTalkScope)
  // Only these two values decide whether binding is offered. An empty `redirectUri` or `scope`
  // doesn't hide the section.
  const isConfigured = clientId !== '' && authorizeUrl !== ''

  // An account that is already bound keeps its row even without a configuration, so that the user
  // can still unbind it.
  if (!isConfigured && !isBound) return null

  const handleDingTalkBind = () => {
    if (!isConfigured) {
      toast.error(t(($) => $.account.dingtalk_not_configured))
      return
    }
    // Keeps the query as part of the place: `/settings` with `tab=account` gives
    // `/settings?tab=account`. Without parameters the bare path is used, so no lone `?` is left at
    // its end.
    const place = searchParams.size > 0 ? `${pathname}?${searchParams}` : pathname
    const address = dingTalkBindingAddress({ clientId, authorizeUrl, redirectUri, scope }, getShareableUrl(''), place)
    openExternal(address, { webTarget: 'same-tab' })
  }
  const handleDingTalkUnbind = async () => {
    await run(
      async () => {
        // If the request rejects, neither this line nor the success toast runs, and the rejection
        // passes to `run` together with the failure text below.
        receiveUser(await api.unbindDingTalk(), ['dingtalk_bound'])
        toast.success(t(($) => $.account.toast_dingtalk_unbound))
      },
      t(($) => $.account.toast_dingtalk_unbind_failed),
    )
  }

  return (
    <SettingsSection title={t(($) => $.account.dingtalk_title)}>
      <SettingsCard>
        <SettingsRow
          label={isBound ? t(($) => $.account.dingtalk_bound) : t(($) => $.account.dingtalk_not_bound)}
          description={t(($) => $.account.dingtalk_hint)}
        >
          {isBound ? (
            <Button variant="outline" size="sm" loading={isUnbinding} onClick={() => void handleDingTalkUnbind()}>
              {t(($) => $.account.dingtalk_unbind)}
            </Button>
          ) : (
            <Button variant="outline" size="sm" onClick={handleDingTalkBind}>
              {t(($) => $.account.dingtalk_bind)}
            </Button>
          )}
        </SettingsRow>
      </SettingsCard>
    </SettingsSection>
  )
}
