import { ApiError } from '@quorvel/core/api/api-error.ts'
import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import { errorCode } from '@quorvel/core/api/error-code.ts'
import { isRecord } from '@quorvel/core/lib/is-record.ts'
import { omit } from '@quorvel/core/lib/omit.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { propertyKeys } from '@quorvel/core/properties/keys.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import type { CreatePanelProps } from './create-issue-data.ts'

/** Explains in the form that the server refused the value of a custom property. `openPicker` opens the property's picker. */
export function useRefusedProperty(draft: CreatePanelProps['draft'], openPicker: (propertyId: string | null) => void) {
  const ws = useWorkspaceId()
  const cache = useQueryClient()
  const [refusedId, setRefusedId] = useState<string | null>(null)
  /** Whether the server refused the issue because one of its properties was deleted while the form was open. */
  const [isPropertyGone, setPropertyGone] = useState(false)

  /** Returns whether the form's own message is enough. Otherwise the error needs a toast, too. */
  function explain(error: unknown, sentValues: object): boolean {
    if (errorCode(error) !== 'invalid_issue_property') return false
    const { property_id: id } = error instanceof ApiError && isRecord(error.body) ? error.body : {}
    if (typeof id !== 'string' || !(id in sentValues)) return false
    const catalog = cache.getQueryData<{ properties: Property[] }>(propertyKeys.list(ws))?.properties
    if (catalog?.some((property) => property.id === id)) {
      setRefusedId(id)
      openPicker(id)
      return false
    }
    const { propertyValues } = draft.get().manual
    if (!catalog || !(id in propertyValues)) return false
    draft.setManual({ propertyValues: omit(propertyValues, [id]) })
    setRefusedId(null)
    openPicker(null)
    setPropertyGone(true)
    return true
  }
  return { refusedId, setRefusedId, isPropertyGone, setPropertyGone, explain }
}
