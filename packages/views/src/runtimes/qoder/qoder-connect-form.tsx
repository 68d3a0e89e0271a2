import { QODER_REGIONS, type QoderConnection } from '@quorvel/core/api/endpoints/qoder.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { DEFAULT_NAME, regionOf } from '@quorvel/core/runtimes/qoder-connection.ts'
import { useSaveQoder } from '@quorvel/core/runtimes/qoder-queries.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Field, FieldDescription, FieldError, FieldLabel } from '@quorvel/ui/components/field.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Notice } from '@quorvel/ui/components/notice.tsx'
import { Select, SelectContent, SelectTrigger, SelectValue } from '@quorvel/ui/components/select.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import {
  ChevronDown,
  ChevronRight,
  Check,
  FolderGit2,
  Plug,
  Plus,
  Settings,
  ShieldCheck,
  X,
  type LucideIcon,
} from 'lucide-react'
import { useId, useState, type ReactNode, type SyntheticEvent } from 'react'
import { LimitFields, useLimits } from './limit-fields.tsx'
import { RegionToggle } from './region-toggle.tsx'
import { RepositoryInput } from './repository-input.tsx'
import { SecretInput, TOKEN_PLACEHOLDER } from './secret-input.tsx'
import { useEnvironmentLookup, type Environment } from './use-environment-lookup.ts'

interface RepositoryRow {
  id: number
  address: string
  token: string
}

interface QoderConnectFormProps {
  wsId: string
  connection: QoderConnection
  submitLabel: string
  onConnected?: () => void
}

/** Form for connecting the workspace to the service for the first time. */
export function QoderConnectForm({ wsId, connection, submitLabel, onConnected }: QoderConnectFormProps) {
  const { t } = useT('runtimes')
  const failureText = useFailureText()
  const id = useId()
  const { mutateAsync: save, isPending: isSaving, error: saveError } = useSaveQoder(wsId)
  const [region, setRegion] = useState(() => regionOf(connection.baseUrl))
  const [token, setToken] = useState('')
  const [environmentId, setEnvironmentId] = useState('')
  const [rows, setRows] = useState<readonly RepositoryRow[]>([])
  const { limits, isValid, fields } = useLimits(connection)
  const trimmedToken = token.trim()
  const baseUrl = QODER_REGIONS[region]
  const lookup = useEnvironmentLookup({
    wsId,
    token: trimmedToken,
    baseUrl,
    isPossible: trimmedToken !== '',
    onStart: () => setEnvironmentId(''),
    onFound: (found) => found.length === 1 && setEnvironmentId(found[0]!.id),
  })
  const otherRegion = region === 'cn' ? 'global' : 'cn'
  const isReady =
    !isSaving &&
    isValid &&
    (lookup.environments?.some((environment) => environment.id === environmentId) ?? false) &&
    rows.every((row) => row.address.trim() && row.token.trim())

  async function connect() {
    try {
      await save({
        name: connection.name || DEFAULT_NAME,
        baseUrl,
        environmentId,
        qoderToken: trimmedToken,
        githubTokens: Object.fromEntries(rows.map((row) => [row.address.trim(), row.token.trim()])),
        ...limits,
      })
    } catch {
      return // shown above the button
    }
    setToken('')
    onConnected?.()
  }
  const submit = (event: SyntheticEvent) => {
    event.preventDefault()
    if (isReady) void connect()
  }

  return (
    <form onSubmit={submit} className="flex flex-col gap-5">
      <Field>
        <span id={`${id}-region`} className="text-label">
          {t(($) => $.qoder.region)}
        </span>
        <RegionToggle value={region} onChange={setRegion} disabled={isSaving} labelledBy={`${id}-region`} />
        <FieldDescription>{t(($) => $.qoder.region_hint)}</FieldDescription>
      </Field>
      <Field invalid={lookup.error !== null}>
        <FieldLabel htmlFor={`${id}-token`}>{t(($) => $.qoder.connect.token)}</FieldLabel>
        <SecretInput
          id={`${id}-token`}
          placeholder={TOKEN_PLACEHOLDER}
          aria-invalid={lookup.error !== null || undefined}
          readOnly={isSaving}
          value={token}
          onChange={(event) => setToken(event.target.value)}
        />
        {lookup.error && (
          <div className="flex flex-wrap items-center gap-2">
            <FieldError className="min-w-0 flex-1">
              {t(($) => $.qoder.connect.token_rejected, { region: t(($) => $.qoder[`region_${region}`]) })}
            </FieldError>
            <Button variant="outline" size="xs" onClick={() => setRegion(otherRegion)}>
              {t(($) => $.qoder.connect[`retry_${otherRegion}`])}
            </Button>
          </div>
        )}
      </Field>
      <Field>
        <span className="text-label">{t(($) => $.qoder.environment)}</span>
        <EnvironmentChoice lookup={lookup} value={environmentId} onChange={setEnvironmentId} disabled={isSaving} />
      </Field>
      <div className="rounded-card border border-border [&>:not(:last-child)]:border-b">
        <RepositoriesFold rows={rows} onChange={setRows} disabled={isSaving} />
        <Disclosure
          icon={Settings}
          title={t(($) => $.qoder.execution)}
          summary={t(($) => $.qoder.connect.execution_summary, {
            concurrency: limits.maxConcurrency,
            timeout: limits.runTimeoutMinutes,
          })}
        >
          <div className="grid grid-cols-2 gap-3">
            <LimitFields fields={fields} readOnly={isSaving} />
          </div>
        </Disclosure>
      </div>
      <Notice icon={<ShieldCheck />}>
        {`${t(($) => $.qoder.data_disclosure)} ${t(($) => $.qoder.shared_credentials_hint)}`}
      </Notice>
      {saveError && <FieldError>{failureText(saveError)}</FieldError>}
      <Button type="submit" className="w-full" disabled={!isReady && !isSaving} loading={isSaving}>
        <Plug />
        {isSaving ? t(($) => $.qoder.connect.connecting) : submitLabel}
      </Button>
    </form>
  )
}

interface EnvironmentChoiceProps {
  lookup: ReturnType<typeof useEnvironmentLookup>
  value: string
  onChange: (id: string) => void
  disabled: boolean
}

const quietRow = 'flex min-h-(--button-height) items-center gap-2 text-muted-foreground'

function EnvironmentChoice({ lookup, value, onChange, disabled }: EnvironmentChoiceProps) {
  const { t } = useT('runtimes')
  const { environments, isPending } = lookup
  if (isPending)
    return (
      <p role="status" className={quietRow}>
        <Spinner />
        {t(($) => $.qoder.connect.verifying)}
      </p>
    )
  if (!environments) return <p className={quietRow}>{t(($) => $.qoder.connect.environment_waiting)}</p>
  const [first] = environments
  if (!first) return <p className={quietRow}>{t(($) => $.qoder.no_environments)}</p>
  if (environments.length > 1)
    return <EnvironmentSelect environments={environments} value={value} onChange={onChange} disabled={disabled} />
  return (
    <p className={cn(quietRow, 'text-foreground')}>
      <span className="min-w-0 flex-1 truncate">{first.name}</span>
      <span className="flex items-center gap-1 text-success">
        <Check size={14} aria-hidden />
        {t(($) => $.qoder.connect.verified)}
      </span>
    </p>
  )
}

interface EnvironmentSelectProps extends Omit<EnvironmentChoiceProps, 'lookup'> {
  environments: readonly Environment[]
}

export function EnvironmentSelect({ environments, value, onChange, disabled }: EnvironmentSelectProps) {
  const { t } = useT('runtimes')
  return (
    <Select
      items={environments.map(({ id, name }) => ({ value: id, label: name }))}
      // While the environments are loading, the select would show the id.
      value={environments.some(({ id }) => id === value) ? value : null}
      disabled={disabled}
      onValueChange={(next) => onChange(next ?? '')}
    >
      <SelectTrigger aria-label={t(($) => $.qoder.environment)} className="w-full">
        <SelectValue placeholder={t(($) => $.qoder.select_environment)} />
      </SelectTrigger>
      <SelectContent />
    </Select>
  )
}

interface DisclosureProps {
  icon: LucideIcon
  title: string
  summary: string
  children: ReactNode
}

function Disclosure({ icon: Icon, title, summary, children }: DisclosureProps) {
  const [isOpen, setOpen] = useState(false)
  const Chevron = isOpen ? ChevronDown : ChevronRight
  return (
    <div>
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
        className="flex h-11 w-full items-center gap-2 px-3 text-left"
      >
        <Icon size={16} aria-hidden className="flex-none text-muted-foreground" />
        <span className="flex-none">{title}</span>
        <span className="min-w-0 flex-1 truncate text-right text-muted-foreground">{summary}</span>
        <Chevron size={14} aria-hidden className="flex-none text-muted-foreground" />
      </button>
      {isOpen && <div className="flex flex-col gap-3 px-3 pb-3">{children}</div>}
    </div>
  )
}

interface RepositoriesFoldProps {
  rows: readonly RepositoryRow[]
  onChange: (rows: readonly RepositoryRow[]) => void
  disabled: boolean
}

function RepositoriesFold({ rows, onChange, disabled }: RepositoriesFoldProps) {
  const { t } = useT('runtimes')
  const edit = (id: number, change: Partial<RepositoryRow>) =>
    onChange(rows.map((row) => (row.id === id ? { ...row, ...change } : row)))
  return (
    <Disclosure
      icon={FolderGit2}
      title={t(($) => $.qoder.repositories)}
      summary={
        rows.length > 0
          ? t(($) => $.qoder.connect.repo_count, { count: rows.length })
          : t(($) => $.qoder.connect.optional)
      }
    >
      <p className="text-caption text-muted-foreground">{t(($) => $.qoder.repositories_hint)}</p>
      {rows.map(({ id, address, token }) => (
        <div key={id} className="grid grid-cols-[minmax(0,3fr)_minmax(0,2fr)_auto] items-center gap-2">
          <RepositoryInput
            aria-label={t(($) => $.qoder.github_url)}
            readOnly={disabled}
            value={address}
            onValueChange={(next) => edit(id, { address: next })}
          />
          <SecretInput
            aria-label={t(($) => $.qoder.github_token)}
            placeholder={t(($) => $.qoder.github_token)}
            readOnly={disabled}
            value={token}
            onChange={(event) => edit(id, { token: event.target.value })}
          />
          <IconButton
            label={t(($) => $.qoder.remove)}
            disabled={disabled}
            onClick={() => onChange(rows.filter((row) => row.id !== id))}
          >
            <X />
          </IconButton>
        </div>
      ))}
      <Button
        variant="outline"
        size="sm"
        className="w-fit"
        disabled={disabled}
        onClick={() => onChange([...rows, { id: (rows.at(-1)?.id ?? 0) + 1, address: '', token: '' }])}
      >
        <Plus />
        {t(($) => $.qoder.add_repository)}
      </Button>
    </Disclosure>
  )
}
