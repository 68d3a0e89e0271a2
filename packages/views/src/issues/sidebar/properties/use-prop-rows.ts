import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useState } from 'react'
import { isOptionalPropSet, OPTIONAL_PROP_KEYS, type OptionalPropKey } from './optional-props.ts'

/** Which rows an issue shows. A row that becomes empty stays until the page is left, so that the others don't move under the pointer. */
export function usePropRows(issue: Issue, properties: readonly Property[]) {
  const labelCount = issue.labels?.length ?? 0
  const [shown, setShown] = useState<ReadonlySet<string>>(new Set())
  /** The property that was just added. Its picker opens at once. */
  const [opened, setOpened] = useState<string | null>(null)

  const present = [
    ...OPTIONAL_PROP_KEYS.filter((key) => isOptionalPropSet(issue, key, labelCount)),
    ...properties.filter(({ id }) => issue.properties?.[id] !== undefined).map(({ id }) => id),
  ]
  if (present.some((key) => !shown.has(key))) setShown(new Set([...shown, ...present]))

  const add = (key: string) => {
    setShown(new Set([...shown, key]))
    setOpened(key)
  }
  const isOffered = (key: OptionalPropKey) => !shown.has(key) && (key !== 'stage' || Boolean(issue.parent_issue_id))
  return {
    isShown: (key: OptionalPropKey) => shown.has(key) && (key !== 'stage' || Boolean(issue.parent_issue_id)),
    customRows: properties.filter(({ id }) => shown.has(id)),
    offeredKeys: OPTIONAL_PROP_KEYS.filter(isOffered),
    offeredProperties: properties.filter(({ id, archived }) => !archived && !shown.has(id)),
    opensAtOnce: (key: string) => opened === key,
    addOptionalProp: (key: OptionalPropKey) => add(key),
    addCustomProp: (id: string) => add(id),
  }
}
