/*
 * Renders a context receipt from top to bottom as totals, facts about the runtime and session,
 * warnings, and a table of the sources. The parts share no state; each derives what it needs from
 * the receipt, and the rules for totals, tones and labels come from the helpers in
 * `context-receipt.ts`. Totals, count and warnings cover top-level sources only, whereas the table
 * also lists the sources contained in others. The table can therefore have more rows than the
 * count in the summary says.
 */
import type { ContextReceipt } from '@quorvel/core/api/endpoints/tasks.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { providerDisplayName } from '@quorvel/core/runtimes/provider-names.ts'
import { formatBytes } from '@quorvel/ui/lib/format-bytes.ts'
import { TriangleAlert } from 'lucide-react'
import { Fact } from '../fact.tsx'
import {
  deliveryLabel,
  loadLabel,
  loadTone,
  receiptDeliveryBytes,
  receiptWarnings,
  sourceLabel,
  sourcePath,
  topLevelSources,
  type ContextSource,
} from './context-receipt.ts'

export function ContextReceiptView({ receipt }: { receipt: ContextReceipt }) {
  const { t } = useT('agents')
  // The button colors its icon by the same function, so a highlighted icon always comes with a
  // list of warnings here.
  const warnings = receiptWarnings(receipt)
  return (
    <div className="flex flex-col gap-4 text-caption">
      <Summary receipt={receipt} />
      <Facts receipt={receipt} />
      {warnings.length > 0 && (
        <ul className="flex flex-col gap-1 rounded-sm bg-warning-wash px-3 py-2 text-warning">
          {warnings.map((source, index) => (
            <li key={index} className="flex gap-2">
              <TriangleAlert size={14} aria-hidden className="mt-px flex-none" />
              {t(($) => $.transcript.context_receipt_warning, {
                source: sourceLabel(source, t),
                status: loadLabel(source, t),
              })}
            </li>
          ))}
        </ul>
      )}
      <Sources sources={receipt.sources} />
      <p className="text-faint-foreground">{t(($) => $.transcript.context_receipt_footnote)}</p>
    </div>
  )
}

function Summary({ receipt }: { receipt: ContextReceipt }) {
  const { t } = useT('agents')
  // `files` is the sum of the three file totals below it, so the second line breaks down the last
  // number of the first. Embedded sources are in neither `direct` nor `files`.
  const { direct, files, instructionFiles, skillPackages, otherFiles } = receiptDeliveryBytes(receipt)
  return (
    <header className="flex flex-col gap-0.5 text-muted-foreground tabular-nums">
      <h3 className="text-title-sm text-foreground">{t(($) => $.transcript.context_receipt_title)}</h3>
      <p>
        {t(($) => $.transcript.context_receipt_summary, { count: topLevelSources(receipt).length })}
        {' · '}
        {t(($) => $.transcript.context_receipt_direct_bytes, { size: formatBytes(direct) })}
        {' · '}
        {t(($) => $.transcript.context_receipt_file_bytes, { size: formatBytes(files) })}
      </p>
      <p className="text-micro font-normal text-faint-foreground">
        {t(($) => $.transcript.context_receipt_instruction_file_bytes, { size: formatBytes(instructionFiles) })}
        {' · '}
        {t(($) => $.transcript.context_receipt_skill_package_bytes, { size: formatBytes(skillPackages) })}
        {otherFiles > 0 &&
          ` · ${t(($) => $.transcript.context_receipt_other_file_bytes, { size: formatBytes(otherFiles) })}`}
      </p>
    </header>
  )
}

function Facts({ receipt }: { receipt: ContextReceipt }) {
  const { t } = useT('agents')
  // A resumed session takes precedence: if `resumed_session` and `fresh_retry` are both set, the
  // text says resumed.
  const { runtime, runtime_version, model, resumed_session, fresh_retry, mcp_servers } = receipt
  // Leaves out whichever part is missing, without a stray space. A version alone is shown as it
  // is, and if both are missing the empty result turns into a dash.
  const runtimeName = [runtime && providerDisplayName(runtime), runtime_version].filter(Boolean).join(' ')
  return (
    <dl className="grid grid-cols-[auto_minmax(0,1fr)] gap-x-4 gap-y-1">
      <Fact label={t(($) => $.transcript.details_runtime)}>{runtimeName || '—'}</Fact>
      {model && (
        <Fact label={t(($) => $.transcript.context_receipt_model)}>
          <span className="font-mono">{model}</span>
        </Fact>
      )}
      <Fact label={t(($) => $.transcript.context_receipt_session)}>
        {resumed_session
          ? t(($) => $.transcript.context_receipt_session_resumed)
          : fresh_retry
            ? t(($) => $.transcript.context_receipt_session_fresh_retry)
            : t(($) => $.transcript.context_receipt_session_new)}
      </Fact>
      <Fact label={t(($) => $.transcript.context_receipt_mcp)}>
        {mcp_servers.join(', ') || t(($) => $.transcript.context_receipt_mcp_none)}
      </Fact>
    </dl>
  )
}

/**
 * Keeps the order of the receipt. A contained source is only indented and doesn't name its parent,
 * so it reads as part of the rows above it. The index serves as key because two sources can have
 * the same kind and name, and the rows hold no state that could end up on the wrong source.
 */
function Sources({ sources }: { sources: readonly ContextSource[] }) {
  const { t } = useT('agents')
  return (
    <table className="w-full border-collapse text-left">
      <thead>
        <tr className="border-b border-border text-faint-foreground [&>th]:py-1 [&>th]:pr-3 [&>th]:font-medium">
          <th>{t(($) => $.transcript.context_receipt_col_source)}</th>
          <th className="text-right">{t(($) => $.transcript.context_receipt_col_size)}</th>
          <th>{t(($) => $.transcript.context_receipt_col_delivery)}</th>
          <th>{t(($) => $.transcript.context_receipt_col_load)}</th>
        </tr>
      </thead>
      <tbody>
        {sources.map((source, index) => (
          <SourceRow key={index} source={source} />
        ))}
      </tbody>
    </table>
  )
}

/**
 * The keys have to match what `loadTone` returns. The dot is hidden from screen readers, as the
 * label beside it says the same in words.
 */
const toneClass = { ok: 'bg-success', warn: 'bg-warning', muted: 'bg-faint-foreground' }

/**
 * One source with its size, delivery and load state. A source with a parent shows a fixed text
 * instead of its own load state, which fits `receiptWarnings`, where such sources are skipped as
 * well.
 */
function SourceRow({ source }: { source: ContextSource }) {
  const { t } = useT('agents')
  const { kind, delivery, bytes, sha256, parent, load } = source
  // Set only for files that have a path. The cell then shows the path in full, broken over several
  // lines; other delivery texts are cut off if they're too long.
  const path = sourcePath(source)
  return (
    <tr
      title={sha256 && `sha256 ${sha256}`}
      className="border-b border-border align-top last:border-0 [&>td]:py-1.5 [&>td]:pr-3"
    >
      <td className={cn('max-w-52', parent && 'pl-3 text-muted-foreground')}>
        {parent && '└ '}
        {sourceLabel(source, t)}
        {sha256 && <div className="truncate font-mono text-micro font-normal text-faint-foreground">{sha256}</div>}
      </td>
      <td className="text-right whitespace-nowrap tabular-nums">
        {formatBytes(bytes)}
        {kind === 'skill' && delivery === 'file' && (
          <div className="text-micro font-normal text-faint-foreground">
            {t(($) => $.transcript.context_receipt_package)}
          </div>
        )}
      </td>
      <td title={path} className={cn('max-w-52', path ? 'font-mono break-all' : 'truncate')}>
        {deliveryLabel(source, t)}
      </td>
      <td>
        {parent ? (
          <span className="text-faint-foreground">{t(($) => $.transcript.context_receipt_same_as_brief)}</span>
        ) : (
          <span className="flex items-baseline gap-1.5">
            <span aria-hidden className={cn('size-1.5 flex-none rounded-full', toneClass[loadTone(load)])} />
            {loadLabel(source, t)}
          </span>
        )}
      </td>
    </tr>
  )
}
