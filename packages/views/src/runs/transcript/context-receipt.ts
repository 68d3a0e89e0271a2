/*
 * Turns the raw sources of a context receipt into byte totals, warnings, tones and labels. The
 * functions are pure, and the totals and warnings both start from `topLevelSources`, so a source
 * contained in another one is neither counted twice nor reported separately.
 */
import type { ContextReceipt } from '@quorvel/core/api/endpoints/tasks.ts'
import type { Lookup } from '@quorvel/core/lib/use-t.ts'

export type ContextSource = ContextReceipt['sources'][number]

/** Sources that aren't part of another source. */
export const topLevelSources = ({ sources }: ContextReceipt): ContextSource[] => sources.filter(({ parent }) => !parent)

/** Path of a source that was delivered as a file. */
export const sourcePath = ({ delivery, path }: ContextSource): string | undefined =>
  delivery === 'file' ? path || undefined : undefined

/**
 * File sources of these kinds count as instruction files. A kind that is neither here nor "skill"
 * ends up in `otherFiles`.
 */
const instructionKinds: readonly string[] = [
  'runtime_brief',
  'existing_instructions',
  'agent_instructions',
  'project_description',
]

/** Bytes by delivery method. Doesn't consider what the agent then loaded. */
export function receiptDeliveryBytes(receipt: ContextReceipt) {
  const totals = { direct: 0, files: 0, instructionFiles: 0, skillPackages: 0, otherFiles: 0 }
  for (const { kind, delivery, bytes } of topLevelSources(receipt)) {
    // "embedded", "none" and unknown deliveries add to no total.
    if (delivery === 'inline' || delivery === 'prompt') totals.direct += bytes
    if (delivery !== 'file') continue
    // Each file also goes into exactly one of the three totals below, so they add up to `files`.
    totals.files += bytes
    if (instructionKinds.includes(kind)) totals.instructionFiles += bytes
    else if (kind === 'skill') totals.skillPackages += bytes
    else totals.otherFiles += bytes
  }
  return totals
}

/**
 * States without a tone of their own, such as "unverified" or a word from a newer server, are
 * muted and so never cause a warning.
 */
export function loadTone(load: string): 'ok' | 'warn' | 'muted' {
  if (load === 'verified' || load === 'delivered') return 'ok'
  return load === 'not_delivered' || load === 'verified_other_version' ? 'warn' : 'muted'
}

/** Sources that weren't delivered, or in a different version. */
export const receiptWarnings = (receipt: ContextReceipt): ContextSource[] =>
  topLevelSources(receipt).filter(({ delivery, load }) => delivery !== 'none' && loadTone(load) === 'warn')

// The functions below return texts for values from the server, and unknown values unchanged. `t` is for the namespace "agents".

export function sourceLabel({ kind, name = '' }: ContextSource, t: Lookup): string {
  switch (kind) {
    case 'runtime_brief':
    case 'agent_instructions':
    case 'project_description':
    case 'existing_instructions':
    case 'task_prompt':
      // The key is built from `kind`, so a new case here needs a text named `context_source_` plus
      // that kind.
      return t(($) => $.transcript[`context_source_${kind}`])
    case 'skill':
      return t(($) => $.transcript.context_source_skill, { name })
    default:
      return name ? `${kind}: ${name}` : kind
  }
}

export function deliveryLabel(source: ContextSource, t: Lookup): string {
  const { delivery } = source
  switch (delivery) {
    case 'file':
    case 'inline':
    case 'prompt':
    case 'embedded':
    case 'none':
      // For a file, the path says more than the word, so the text for "file" appears only if the
      // path is missing.
      return sourcePath(source) ?? t(($) => $.transcript[`context_delivery_${delivery}`])
    default:
      return delivery
  }
}

export function loadLabel({ load, verified_version: version }: ContextSource, t: Lookup): string {
  switch (load) {
    case 'delivered':
    case 'verified':
    case 'unverified':
    case 'not_delivered':
      return t(($) => $.transcript[`context_load_${load}`])
    case 'verified_other_version':
      // The text names the version, so it can't be used without one. Only the label changes then;
      // the tone still depends on `load` and stays a warning.
      return version
        ? t(($) => $.transcript.context_load_verified_other_version, { version })
        : t(($) => $.transcript.context_load_unverified)
    default:
      return load
  }
}
