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

/**
 * Shows in the form which custom property's value the server refused. The value of a deleted property is removed, so that the next try
 * succeeds. `openPicker` opens the property's picker.
 */
export function useRefusedProperty(draft: CreatePanelProps['draft'], openPicker: (propertyId: string | null) => void) {
  const ws = useWorkspaceId()
  const cache = useQueryClient()
  const [refusedId, setRefusedId] = useState<string | null>(null)

  function explain(error: unknown): void {
    if (errorCode(error) !== 'invalid_issue_property') return
    const { property_id: id } = error instanceof ApiError && isRecord(error.body) ? error.body : {}
    const { propertyValues } = draft.get().manual
    if (typeof id !== 'string' || !(id in propertyValues)) return
    const catalog = cache.getQueryData<{ properties: Property[] }>(propertyKeys.list(ws))?.properties
    if (catalog?.some((property) => property.id === id)) {
      setRefusedId(id)
      openPicker(id)
    } else if (catalog) draft.setManual({ propertyValues: omit(propertyValues, [id]) })
  }
  return { refusedId, setRefusedId, explain }
}
