/*
 * Turns the stored value of a custom property into compact read-only markup, chosen by the
 * property's type. The value is typed as unknown, so each branch copes with shapes that don't fit:
 * missing values give a muted label, and unexpected ones fall back to their text. Types with
 * several entries put each one into a pill, while actors go to a separate component that resolves
 * names and avatars and can also be used alone.
 */
import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { formatDateOnly } from '@quorvel/core/lib/dates.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { parseActorRef } from '@quorvel/core/types/actor.ts'
import { Calendar, ExternalLink } from 'lucide-react'
import type { ReactElement, ReactNode } from 'react'
import { ActorAvatar } from '../actors/actor-avatar.tsx'
import { ColorDot } from '../appearance/color-dot.tsx'

interface CustomPropertyValueDisplayProps {
  property: Property
  value: unknown
}

/** Read-only value of a custom property. Fits into a line of text. */
export function CustomPropertyValueDisplay({ property, value }: CustomPropertyValueDisplayProps) {
  const { t } = useT('issues')
  const locale = useLocale()
  const { type, config } = property
  const empty = <span className="text-muted-foreground">{t(($) => $.pickers.custom_property.empty)}</span>
  if (value === undefined || value === null) return empty

  // Gives single values and lists one shape: 'a' becomes ['a'], and ['a', 'b'] stays as it is.
  const entries = Array.isArray(value) ? value : [value]
  switch (type) {
    case 'select':
    case 'multi_select': {
      // Never show the id of a deleted option.
      const chosen = config.options.filter(({ id }) => entries.includes(id))
      // An empty list ends here, and so does a value whose options are all gone. Names follow the
      // order of `config.options`, not that of the value: with options a, b, c and the value ['c',
      // 'a'], a comes first.
      if (chosen.length === 0) return empty
      // The key does more than identify the element in this list: `inPills` reads it again for the
      // pill around each name.
      const names = chosen.map((option) => <OptionName key={option.id} {...option} />)
      return type === 'select' ? names : inPills(names)
    }
    case 'actor':
    case 'multi_actor':
      return <ActorPropertyDisplay value={value} emptyLabel={empty} />
    case 'url':
      return <Address text={asText(value)} />
    case 'multi_text':
    case 'multi_url':
      if (entries.length === 0) return empty
      // The index serves as key because nothing here rules out two equal entries.
      return inPills(
        entries.map((entry, index) =>
          type === 'multi_url' ? (
            <Address key={index} text={asText(entry)} />
          ) : (
            <span key={index} className="truncate">
              {asText(entry)}
            </span>
          ),
        ),
      )
    case 'date':
      // Only strings are formatted as a date. If that yields nothing, or the value is no string,
      // the raw value is shown instead.
      return (
        <span className="inline-flex items-center gap-1 tabular-nums">
          <Calendar size={12} aria-hidden className="text-muted-foreground" />
          {(typeof value === 'string' && formatDateOnly(value, { month: 'short', day: 'numeric' }, locale)) ||
            asText(value)}
        </span>
      )
    case 'checkbox':
      // Only a real `true` counts as yes. Any other stored value, such as the string 'true', gets
      // the label for false.
      return value === true
        ? t(($) => $.pickers.custom_property.true_label)
        : t(($) => $.pickers.custom_property.false_label)
    default:
      // Texts and numbers end here, and so do types that this switch doesn't know.
      return <span className="truncate tabular-nums">{asText(value)}</span>
  }
}

/**
 * Makes any stored value printable: 'abc' stays abc without quotes, 5 becomes 5, and an object
 * appears as JSON.
 */
const asText = (value: unknown) => (typeof value === 'string' ? value : JSON.stringify(value))

/** One line, except in the sidebar, where the pills can wrap. */
const inPills = (entries: readonly ReactElement[]) => (
  <span className="inline-flex min-w-0 items-center gap-1 in-data-[slot=prop-row]:flex-wrap">
    {entries.map((entry) => (
      <span
        key={entry.key}
        className="inline-flex max-w-full min-w-0 items-center rounded-label bg-foreground/6 px-1 py-px"
      >
        {entry}
      </span>
    ))}
  </span>
)

const Address = ({ text }: { text: string }) => (
  <span className="inline-flex min-w-0 items-center gap-1">
    <ExternalLink size={12} aria-hidden className="flex-none text-muted-foreground" />
    <span className="truncate">{text}</span>
  </span>
)

const OptionName = ({ name, color }: { name: string; color: string }) => (
  <span className="inline-flex min-w-0 items-center gap-1">
    <ColorDot color={color} />
    <span className="truncate">{name}</span>
  </span>
)

/** Avatars and names for the value of an actor property. One line, except in the sidebar, where the names can wrap. */
export function ActorPropertyDisplay({ value, emptyLabel }: { value: unknown; emptyLabel: ReactNode }) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  // Kept apart from the parsed actors to tell two cases from each other: with no usable string the
  // caller's `emptyLabel` appears, while strings of which none can be parsed give the label for an
  // unknown value.
  const texts = (Array.isArray(value) ? value : [value]).filter((entry) => typeof entry === 'string' && entry !== '')
  // If at least one entry can be parsed, the others are left out without a hint.
  const actors = texts.map(parseActorRef).filter((actor) => actor !== null)
  if (actors.length === 0) {
    if (texts.length === 0) return emptyLabel
    return <span className="text-muted-foreground">{t(($) => $.pickers.custom_property.unknown_value)}</span>
  }
  return (
    <span className="inline-flex min-w-0 items-center gap-x-2 gap-y-1 in-data-[slot=prop-row]:flex-wrap">
      {actors.map(({ kind, id }) => (
        <span key={`${kind}:${id}`} className="inline-flex max-w-40 min-w-0 items-center gap-1">
          <ActorAvatar actorType={kind} actorId={id} size="xs" profileLink={false} />
          <span className="truncate">{getActorName(kind, id)}</span>
        </span>
      ))}
    </span>
  )
}
