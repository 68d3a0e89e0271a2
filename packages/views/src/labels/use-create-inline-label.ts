import type { LabelCatalog } from '@quorvel/core/labels/keys.ts'
import { useCreateLabel } from '@quorvel/core/labels/label-mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { WorkspaceLabel } from '@quorvel/core/types/issue.ts'
import { useRef } from 'react'
import { useFailureToast } from '../platform/use-failure-toast.ts'
import { pickInlineColor } from './pick-inline-color.ts'

export interface InlineLabelCreation {
  /** Resolves with undefined if it has failed. The user has already seen the error then. */
  create: (name: string) => Promise<WorkspaceLabel | undefined>
  isCreating: boolean
}

/** Creates labels from their names, one at a time. */
export function useCreateInlineLabel(catalog: LabelCatalog): InlineLabelCreation {
  const { t } = useT('issues')
  const showFailure = useFailureToast()
  const { mutateAsync, isPending } = useCreateLabel()
  // A ref, because Enter can be pressed again before the next render.
  const isUnderWay = useRef(false)

  const create = async (name: string) => {
    if (isUnderWay.current) return undefined
    isUnderWay.current = true
    try {
      return await mutateAsync({ name, color: pickInlineColor(name), resource_type: catalog })
    } catch (error) {
      showFailure(
        error,
        t(($) => $.pickers.label.create_failed),
      )
      return undefined
    } finally {
      isUnderWay.current = false
    }
  }
  return { create, isCreating: isPending }
}
