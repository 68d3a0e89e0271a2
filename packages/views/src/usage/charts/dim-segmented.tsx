import { useT } from '@quorvel/core/lib/use-t.ts'
import { Segmented } from '@quorvel/ui/components/segmented.tsx'
import { useState } from 'react'

export type Dimension = 'daily' | 'weekly'

/** Grouping by week is only useful for at least two weeks. */
export const dimsForDays = (days: number): Dimension[] => (days >= 14 ? ['daily', 'weekly'] : ['daily'])

/** Returns the selected dimension if it is allowed. The selection is kept, so that it applies again when it is. */
export function useDimension(allowed: readonly Dimension[]): [Dimension, (dimension: Dimension) => void] {
  const [chosen, choose] = useState<Dimension>('daily')
  return [allowed.includes(chosen) ? chosen : (allowed[0] ?? 'daily'), choose]
}

export interface DimSegmentedProps {
  allowed: readonly Dimension[]
  value: Dimension
  onChange: (dimension: Dimension) => void
}

export function DimSegmented({ allowed, value, onChange }: DimSegmentedProps) {
  const { t } = useT('usage')
  return (
    <Segmented
      label={t(($) => $.dimension.label)}
      value={value}
      onChange={onChange}
      options={allowed.map((dimension) => ({ value: dimension, label: t(($) => $.dimension[dimension]) }))}
    />
  )
}
