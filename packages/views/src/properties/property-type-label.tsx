import { useT } from '@quorvel/core/lib/use-t.ts'
import { isKnownPropertyType } from './property-definition.ts'

/** A type that this version doesn't know is named by its key. */
export function PropertyTypeLabel({ type }: { type: string }) {
  const { t } = useT('settings')
  return isKnownPropertyType(type) ? t(($) => $.properties.types[type]) : type
}
