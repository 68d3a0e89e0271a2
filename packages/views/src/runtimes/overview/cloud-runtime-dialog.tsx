import type { CloudRuntimeNode } from '@quorvel/core/api/endpoints/cloud.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { timeOf } from '@quorvel/core/lib/time-of.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { cloudRuntimeNodeListOptions, isCloudRuntimeNodePending } from '@quorvel/core/runtimes/cloud-nodes.ts'
import { useCreateCloudRuntimeNode, useDeleteCloudRuntimeNode } from '@quorvel/core/runtimes/runtime-mutations.ts'
import { Badge, type BadgeProps } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@quorvel/ui/components/dialog.tsx'
import { Field, FieldLabel } from '@quorvel/ui/components/field.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '@quorvel/ui/components/select.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { useQuery } from '@tanstack/react-query'
import { Cloud, RefreshCw, Rocket, Trash2, TriangleAlert } from 'lucide-react'
import { useId, useState, type SyntheticEvent } from 'react'
import { toast } from 'sonner'
import { CollectionPageState } from '../../layout/collection-list/collection-page-state.tsx'
import { useReportedChange } from '../../platform/use-reported-change.ts'

const INSTANCE_TYPES = ['small', 'medium', 'large', 'xlarge']
const DEFAULT_INSTANCE_TYPE = 'medium'
const DEFAULT_DISK_SIZE_GB = 40

/** Lists the workspace's cloud machines, and lets the user launch and delete them. */
export function CloudRuntimeDialog({ onClose }: { onClose: () => void }) {
  const { t } = useT('runtimes')
  const ws = useWorkspaceId()
  const formId = useId()
  const { mutateAsync: launch, isPending: isLaunching } = useCreateCloudRuntimeNode(ws)
  return (
    <Dialog open onOpenChange={(open) => !open && onClose()}>
      <DialogContent className="max-h-[calc(100%-2rem)] sm:max-w-3xl">
        <DialogHeader>
          <DialogTitle className="flex items-center gap-2">
            <Cloud size={18} aria-hidden className="text-muted-foreground" />
            {t(($) => $.cloud_runtime.title)}
          </DialogTitle>
          <DialogDescription>{t(($) => $.cloud_runtime.description)}</DialogDescription>
        </DialogHeader>
        <div className="-m-1 grid min-h-0 gap-6 overflow-y-auto p-1 md:grid-cols-2">
          <LaunchForm id={formId} isLaunching={isLaunching} launch={launch} />
          <NodePanel wsId={ws} />
        </div>
        <DialogFooter>
          <Button variant="outline" onClick={onClose}>
            {t(($) => $.cloud_runtime.cancel)}
          </Button>
          <Button type="submit" form={formId} loading={isLaunching}>
            <Rocket />
            {isLaunching ? t(($) => $.cloud_runtime.creating) : t(($) => $.cloud_runtime.create)}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

interface LaunchFormProps {
  id: string
  isLaunching: boolean
  launch: ReturnType<typeof useCreateCloudRuntimeNode>['mutateAsync']
}

function LaunchForm({ id, isLaunching, launch }: LaunchFormProps) {
  const { t } = useT('runtimes')
  const report = useReportedChange()
  const [name, setName] = useState('')
  const [instanceType, setInstanceType] = useState(DEFAULT_INSTANCE_TYPE)
  const [diskSize, setDiskSize] = useState(String(DEFAULT_DISK_SIZE_GB))
  const [isUnreadable, setUnreadable] = useState(false)

  async function create() {
    const text = diskSize.trim()
    const size = text === '' && !isUnreadable ? DEFAULT_DISK_SIZE_GB : Number(text)
    if (!Number.isInteger(size) || size <= 0) {
      toast.error(t(($) => $.cloud_runtime.validation.disk_size_invalid))
      return
    }
    const isDone = await report(
      () => launch({ instance_type: instanceType, ...(name.trim() && { name: name.trim() }), disk_size_gb: size }),
      t(($) => $.cloud_runtime.toast_create_failed),
    )
    if (!isDone) return
    toast.success(t(($) => $.cloud_runtime.toast_created))
    setName('')
    setInstanceType(DEFAULT_INSTANCE_TYPE)
    setDiskSize(String(DEFAULT_DISK_SIZE_GB))
  }
  const submit = (event: SyntheticEvent) => {
    event.preventDefault()
    if (!isLaunching) void create()
  }

  const typeLabel = t(($) => $.cloud_runtime.fields.instance_type)
  return (
    <form id={id} noValidate onSubmit={submit} className="flex flex-col gap-4">
      <h3 className="flex min-h-7 items-center text-title-sm">{t(($) => $.cloud_runtime.create_title)}</h3>
      <Field>
        <FieldLabel htmlFor={`${id}-name`}>{t(($) => $.cloud_runtime.fields.name)}</FieldLabel>
        <Input
          id={`${id}-name`}
          placeholder={t(($) => $.cloud_runtime.placeholders.name)}
          value={name}
          onChange={(event) => setName(event.target.value)}
        />
      </Field>
      <Field>
        <span className="text-label">{typeLabel}</span>
        <Select value={instanceType} onValueChange={(next) => setInstanceType(next ?? instanceType)}>
          <SelectTrigger aria-label={typeLabel}>
            <SelectValue />
          </SelectTrigger>
          <SelectContent>
            {INSTANCE_TYPES.map((type) => (
              <SelectItem key={type} value={type}>
                {type}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
      </Field>
      <Field>
        <FieldLabel htmlFor={`${id}-disk`}>{t(($) => $.cloud_runtime.fields.disk_size)}</FieldLabel>
        <Input
          id={`${id}-disk`}
          type="number"
          inputMode="numeric"
          placeholder={String(DEFAULT_DISK_SIZE_GB)}
          value={diskSize}
          // React reports no `change` for a lone "-" in an empty field, because the field's value stays empty.
          onInput={({ currentTarget }) => {
            setDiskSize(currentTarget.value)
            setUnreadable(currentTarget.validity.badInput)
          }}
        />
      </Field>
    </form>
  )
}

function NodePanel({ wsId }: { wsId: string }) {
  const { t } = useT('runtimes')
  const failureText = useFailureText()
  const { data, error, isFetching, refetch } = useQuery(cloudRuntimeNodeListOptions(wsId))
  const nodes = data?.toSorted((a, b) => timeOf(b.created_at) - timeOf(a.created_at))
  return (
    <section className="flex min-h-60 flex-col gap-2">
      <header className="flex items-center justify-between">
        <h3 className="text-title-sm">{t(($) => $.cloud_runtime.nodes_title)}</h3>
        <Button variant="ghost" size="sm" disabled={isFetching} onClick={() => void refetch()}>
          <RefreshCw className={cn(isFetching && 'animate-spin motion-reduce:animate-none')} />
          {t(($) => $.cloud_runtime.refresh)}
        </Button>
      </header>
      {nodes?.length ? (
        <ul className="flex max-h-80 flex-col gap-2 overflow-y-auto">
          {nodes.map((node) => (
            <CloudRuntimeNodeRow key={node.id} node={node} wsId={wsId} />
          ))}
        </ul>
      ) : nodes ? (
        <CollectionPageState icon={Cloud} size="compact" title={t(($) => $.cloud_runtime.nodes_empty)} />
      ) : error ? (
        <CollectionPageState
          role="alert"
          icon={TriangleAlert}
          tone="destructive"
          size="compact"
          title={t(($) => $.cloud_runtime.nodes_failed)}
          description={failureText(
            error,
            t(($) => $.cloud_runtime.nodes_failed_hint),
          )}
        />
      ) : (
        <Spinner className="m-auto" />
      )}
    </section>
  )
}

function CloudRuntimeNodeRow({ node, wsId }: { node: CloudRuntimeNode; wsId: string }) {
  const { t } = useT('runtimes')
  const locale = useLocale()
  const report = useReportedChange()
  const { mutateAsync: deleteNode, isPending } = useDeleteCloudRuntimeNode(wsId)
  const { name, instance_id, instance_type, region, status, created_at } = node
  const created = Date.parse(created_at)
  const facts = [
    instance_type,
    region,
    ...(Number.isNaN(created)
      ? []
      : [new Intl.DateTimeFormat(locale, { dateStyle: 'medium', timeStyle: 'short' }).format(created)]),
  ]

  async function remove() {
    if (!window.confirm(t(($) => $.cloud_runtime.delete_confirm))) return
    const isDone = await report(
      () => deleteNode(instance_id),
      t(($) => $.cloud_runtime.toast_delete_failed),
    )
    if (isDone) toast.success(t(($) => $.cloud_runtime.toast_deleted))
  }

  return (
    <li className="flex items-start gap-2 rounded-card border border-surface-border bg-surface px-3 py-2.5">
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-2">
          <span className="truncate font-medium">
            {name.trim() || instance_id.trim() || t(($) => $.cloud_runtime.node_fallback_name)}
          </span>
          <CloudRuntimeStatusBadge status={status} />
        </div>
        <div className="truncate text-caption text-muted-foreground">
          {facts.map((fact, index) => (
            <span key={index}>
              {index > 0 && <span className="text-faint-foreground"> / </span>}
              {fact}
            </span>
          ))}
        </div>
        {instance_id && <div className="truncate font-mono text-micro text-faint-foreground">{instance_id}</div>}
      </div>
      <IconButton label={t(($) => $.cloud_runtime.delete)} disabled={isPending} onClick={() => void remove()}>
        {isPending ? <Spinner /> : <Trash2 />}
      </IconButton>
    </li>
  )
}

const SETTLED_TONES: Record<string, BadgeProps['variant']> = {
  running: 'success',
  success: 'success',
  failed: 'destructive',
  terminated: 'destructive',
  error: 'destructive',
}

const CloudRuntimeStatusBadge = ({ status }: { status: string }) => (
  <Badge
    variant={isCloudRuntimeNodePending(status) ? 'warning' : (SETTLED_TONES[status.toLowerCase()] ?? 'secondary')}
    className="h-[18px] px-1.5 font-mono text-micro"
  >
    {status || 'unknown'}
  </Badge>
)
