import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { qoderAgentsOptions } from '@quorvel/core/runtimes/qoder-queries.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { FieldError } from '@quorvel/ui/components/field.tsx'
import { Select, SelectContent, SelectTrigger, SelectValue } from '@quorvel/ui/components/select.tsx'
import { useQuery } from '@tanstack/react-query'
import { useId } from 'react'

interface QoderAgentSelectProps {
  /** The id of the selected agent. Empty if none is selected. */
  value: string
  onChange: (id: string) => void
  disabled?: boolean
}

/** Selects which agent of the hosted service does the work. */
export function QoderAgentSelect({ value, onChange, disabled = false }: QoderAgentSelectProps) {
  const { t } = useT('runtimes')
  const failureText = useFailureText()
  const labelId = useId()
  const { data: agents, isPending, isFetching, error, refetch } = useQuery(qoderAgentsOptions(useWorkspaceId()))
  const items = agents?.map(({ id, name }) => ({ value: id, label: name })) ?? []
  return (
    <div className="flex flex-col gap-1.5">
      <span id={labelId} className="text-label">
        {t(($) => $.qoder.agent)}
      </span>
      <Select
        items={items}
        value={items.some((item) => item.value === value) ? value : null}
        disabled={disabled || isPending || items.length === 0}
        onValueChange={(id) => onChange(id ?? '')}
      >
        <SelectTrigger aria-labelledby={labelId}>
          <SelectValue placeholder={t(($) => $.qoder.select_agent)} />
        </SelectTrigger>
        <SelectContent />
      </Select>
      <p className="text-caption text-muted-foreground">{t(($) => $.qoder.agent_hint)}</p>
      {isPending && !error && <p className="text-caption text-muted-foreground">{t(($) => $.qoder.loading)}</p>}
      {error && <FieldError>{failureText(error)}</FieldError>}
      {agents?.length === 0 && <p className="text-caption text-muted-foreground">{t(($) => $.qoder.no_agents)}</p>}
      {value !== '' && agents && !agents.some(({ id }) => id === value) && (
        <FieldError>{t(($) => $.qoder.agent_unavailable)}</FieldError>
      )}
      <Button
        variant="ghost"
        size="sm"
        className="-ml-2 self-start"
        disabled={disabled || isFetching}
        onClick={() => void refetch()}
      >
        {t(($) => $.qoder.refresh_catalog)}
      </Button>
    </div>
  )
}
