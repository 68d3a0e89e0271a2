import { useT } from '@quorvel/core/lib/use-t.ts'
import { isKnownPropertyType } from './property-definition.ts'

/** Label of a property type. Returns an unknown type unchanged. */
export function PropertyTypeLabel({ type }: { type: string }) {
  const { t } = useT('settings')
  return isKnownPropertyType(type) ? t(($) => $.properties.types[type]) : type
}
