import { api } from '@quorvel/core/api/client.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import type { PersonalAccessToken } from '@quorvel/core/types/user.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { ChevronRight, Trash2 } from 'lucide-react'
import { useEffect, useState, type FormEvent } from 'react'
import { toast } from 'sonner'
import { Confirm } from '../../modals/confirm.tsx'
import { useSingleChange } from '../../platform/use-single-change.ts'
import { SettingsCard } from '../blocks/settings-card.tsx'
import { SettingsSection } from '../blocks/settings-section.tsx'
import { SettingsSelect } from '../blocks/settings-select.tsx'
import { SettingsTab } from '../blocks/settings-tab.tsx'
import { formatCatalogDate } from '../catalog/format-catalog-date.ts'
import { CreatedTokenDialog } from './created-token-dialog.tsx'
import { useAccessTokens } from './use-access-tokens.ts'

/** Token lifetimes in days, or "never" for tokens that don't expire. */
const EXPIRY_KEYS = ['30', '90', '180', '365', 'never'] as const
type Expiry = (typeof EXPIRY_KEYS)[number]
const DEFAULT_EXPIRY: Expiry = '90'

/** The settings page for access tokens, with which programs sign in as the user. */
export default function TokensTab() {
  const { t } = useT('settings')
  const { tokens, isLoading, hasFailed, load } = useAccessTokens()
  const [created, setCreated] = useState<string>()
  useEffect(() => void load(), [load])

  return (
    <SettingsTab title={t(($) => $.tokens.title)} description={t(($) => $.tokens.purpose)} scope="account">
      <SettingsSection description={t(($) => $.tokens.security_note)}>
        <details className="group/help mt-2.5 text-caption text-muted-foreground">
          <summary className="flex w-fit list-none items-center gap-1 rounded-xs hover:text-foreground">
            <ChevronRight size={14} aria-hidden className="transition-[rotate] group-open/help:rotate-90" />
            {t(($) => $.tokens.usage_help)}
          </summary>
          <p className="mt-1 max-w-xl pl-4.5">{t(($) => $.tokens.description)}</p>
        </details>
        <CreateTokenForm
          onCreated={async (token) => {
            setCreated(token)
            await load()
          }}
        />
        {isLoading ? (
          <>
            <Skeleton className="mt-2.5 h-16 w-full rounded-card" />
            <Skeleton className="mt-2.5 h-16 w-full rounded-card" />
          </>
        ) : tokens.length === 0 ? (
          <SettingsCard>
            <p className="px-4 py-5 text-muted-foreground">
              {hasFailed ? t(($) => $.tokens.load_failed) : t(($) => $.tokens.empty)}
            </p>
          </SettingsCard>
        ) : (
          <TokenList tokens={tokens} reload={load} />
        )}
      </SettingsSection>
      <CreatedTokenDialog token={created} onClose={() => setCreated(undefined)} />
    </SettingsTab>
  )
}

function CreateTokenForm({ onCreated }: { onCreated: (token: string) => Promise<void> }) {
  const { t } = useT('settings')
  const { isRunning: isCreating, run } = useSingleChange()
  const [name, setName] = useState('')
  const [expiry, setExpiry] = useState<Expiry>(DEFAULT_EXPIRY)
  const isDisabled = isCreating || name.trim() === ''

  const create = async (event: FormEvent) => {
    event.preventDefault()
    if (isDisabled) return
    await run(
      async () => {
        const { token } = await api.createPersonalAccessToken({
          name,
          ...(expiry !== 'never' && { expires_in_days: Number(expiry) }),
        })
        setName('')
        setExpiry(DEFAULT_EXPIRY)
        await onCreated(token)
      },
      t(($) => $.tokens.toast_create_failed),
    )
  }
  return (
    <SettingsCard>
      <form onSubmit={(event) => void create(event)} className="flex flex-wrap items-center gap-2 p-3">
        <Input
          className="min-w-40 flex-1"
          readOnly={isCreating}
          value={name}
          onValueChange={setName}
          placeholder={t(($) => $.tokens.name_placeholder)}
          aria-label={t(($) => $.tokens.name_placeholder)}
          autoComplete="off"
          maxLength={100}
        />
        <SettingsSelect
          label={t(($) => $.tokens.title)}
          items={EXPIRY_KEYS.map((value) => ({ value, label: t(($) => $.tokens.expiry[value]) }))}
          value={expiry}
          onChange={setExpiry}
        />
        <Button type="submit" disabled={isDisabled}>
          {isCreating ? t(($) => $.tokens.creating) : t(($) => $.tokens.create)}
        </Button>
      </form>
    </SettingsCard>
  )
}

interface TokenListProps {
  tokens: readonly PersonalAccessToken[]
  reload: () => Promise<void>
}

function TokenList({ tokens, reload }: TokenListProps) {
  const { t } = useT('settings')
  const [asked, setAsked] = useState<string>()
  return (
    <>
      {tokens.map((token) => (
        <SettingsCard key={token.id}>
          <div className="flex items-center gap-3 py-2.5 pr-3 pl-4">
            <div className="min-w-0 flex-1">
              <div className="truncate font-medium">{token.name}</div>
              <TokenFacts token={token} />
            </div>
            <TooltipHint label={t(($) => $.tokens.revoke_tooltip)}>
              <Button
                variant="ghost"
                size="icon-sm"
                aria-label={t(($) => $.tokens.revoke_aria, { name: token.name })}
                onClick={() => setAsked(token.id)}
              >
                <Trash2 />
              </Button>
            </TooltipHint>
          </div>
        </SettingsCard>
      ))}
      <Confirm
        open={asked !== undefined}
        onOpenChange={() => setAsked(undefined)}
        title={t(($) => $.tokens.revoke_dialog.title)}
        description={t(($) => $.tokens.revoke_dialog.description)}
        cancelLabel={t(($) => $.tokens.revoke_dialog.cancel)}
        confirmLabel={t(($) => $.tokens.revoke_dialog.confirm)}
        destructive
        failure={t(($) => $.tokens.toast_revoke_failed)}
        onConfirm={async () => {
          if (!asked) return
          await api.revokePersonalAccessToken(asked)
          await reload()
          toast.success(t(($) => $.tokens.toast_revoked))
        }}
      />
    </>
  )
}

function TokenFacts({ token }: { token: PersonalAccessToken }) {
  const { t } = useT('settings')
  const locale = useLocale()
  const day = (time: string) => formatCatalogDate(time, locale)
  const { token_prefix: prefix, created_at, last_used_at, expires_at } = token
  return (
    <div className="text-caption text-muted-foreground">
      {t(($) => $.tokens.metadata_prefix, {
        prefix,
        created: day(created_at),
        lastUsed: last_used_at
          ? t(($) => $.tokens.last_used_with_date, { date: day(last_used_at) })
          : t(($) => $.tokens.last_used_never),
      })}
      {expires_at && t(($) => $.tokens.expires_with_date, { date: day(expires_at) })}
    </div>
  )
}
