import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import { parseActorRef } from '@quorvel/core/types/actor.ts'

const SEPARATOR = ', '

/** Returns the value of a custom property as text. */
export function propertyDisplayValue(
  { type, config }: Pick<Property, 'type' | 'config'>,
  value: unknown,
  nameOf: (actorType: string, id: string) => string,
): string {
  if (value === undefined || value === null) return ''
  switch (type) {
    case 'select':
      return config.options.find(({ id }) => id === value)?.name ?? ''
    case 'multi_select': {
      const chosen = Array.isArray(value) ? config.options.filter(({ id }) => value.includes(id)) : []
      return chosen.map(({ name }) => name).join(SEPARATOR)
    }
    case 'actor':
    case 'multi_actor':
      return [value]
        .flat()
        .flatMap((entry) => (typeof entry === 'string' ? (parseActorRef(entry) ?? []) : []))
        .map(({ kind, id }) => nameOf(kind, id))
        .join(SEPARATOR)
    default:
      return [value].flat().map(textOf).join(SEPARATOR)
  }
}

const textOf = (entry: unknown): string => (typeof entry === 'string' ? entry : JSON.stringify(entry))
