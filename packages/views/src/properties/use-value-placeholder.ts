import { useT } from '@quorvel/core/lib/use-t.ts'

/** Placeholder with an example for the type of the property. */
export function useValuePlaceholder(type: string): string {
  const { t } = useT('issues')
  if (type === 'number') return t(($) => $.pickers.custom_property.number_placeholder)
  if (type === 'url' || type === 'multi_url') return t(($) => $.pickers.custom_property.url_placeholder)
  return t(($) => $.pickers.custom_property.value_placeholder)
}
