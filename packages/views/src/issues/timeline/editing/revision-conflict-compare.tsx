import { cn } from '@quorvel/core/lib/cn.ts'
import { Fragment, useMemo, type ReactNode } from 'react'
import { revisionConflictRows, type ComparedLine } from './revision-conflict-rows.ts'

interface RevisionConflictCompareProps {
  title: string
  serverLabel: string
  localLabel: string
  serverValue: string
  localValue: string
  footer?: ReactNode
  serverAction?: ReactNode
  localAction?: ReactNode
}

/** Compares two versions of a text side by side. */
export function RevisionConflictCompare(props: RevisionConflictCompareProps) {
  const { title, serverLabel, localLabel, serverValue, localValue, footer, serverAction, localAction } = props
  const rows = useMemo(() => revisionConflictRows(serverValue, localValue), [serverValue, localValue])
  return (
    <div role="alert" className="flex flex-col gap-2 rounded-md bg-warning-wash p-3 text-label font-normal">
      <p className="font-medium">{title}</p>
      <div className="overflow-hidden rounded-sm border border-border bg-surface">
        <div className="grid grid-cols-2 [&>:not(:last-child)]:border-r border-b border-border text-caption text-muted-foreground">
          <span className="px-2 py-1">{serverLabel}</span>
          <span className="px-2 py-1">{localLabel}</span>
        </div>
        <div data-revision-diff-scroll="" className="grid max-h-80 grid-cols-2 overflow-y-auto">
          {rows.map(({ server, local }, at) => (
            <Fragment key={at}>
              <DiffCell side="server" line={server} />
              <DiffCell side="local" line={local} />
            </Fragment>
          ))}
        </div>
      </div>
      {(serverAction ?? localAction) && (
        <div data-revision-conflict-actions="" className="grid grid-cols-2 gap-2">
          <span>{serverAction}</span>
          <span>{localAction}</span>
        </div>
      )}
      {footer && <div className="text-muted-foreground">{footer}</div>}
    </div>
  )
}

const looks = {
  server: { kind: 'remove', sign: '−', tint: 'bg-destructive-wash' },
  local: { kind: 'add', sign: '+', tint: 'bg-success-wash' },
}

function DiffCell({ side, line }: { side: 'server' | 'local'; line: ComparedLine | undefined }) {
  const { kind, sign, tint } = looks[side]
  const isChanged = line?.isChanged === true
  return (
    <div
      data-diff-kind={isChanged ? kind : 'context'}
      className={cn(
        'flex gap-1.5 px-2 font-mono text-caption whitespace-pre-wrap wrap-anywhere',
        side === 'local' && 'border-l border-border',
        isChanged && tint,
        !line && 'bg-muted',
      )}
    >
      {line && (
        <>
          <span className="w-2 flex-none select-none">{isChanged && sign}</span>
          <span className="min-w-0">{line.text || ' '}</span>
        </>
      )}
    </div>
  )
}
