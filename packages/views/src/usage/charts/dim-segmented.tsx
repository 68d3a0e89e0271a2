import { useT } from '@quorvel/core/lib/use-t.ts'
import { Segmented } from '@quorvel/ui/components/segmented.tsx'
import { useState } from 'react'

export type Dimension = 'daily' | 'weekly'

/** Weeks say nothing about a period of one. */
export const dimsForDays = (days: number): Dimension[] => (days >= 14 ? ['daily', 'weekly'] : ['daily'])

/** Keeps the chosen dimension while a period doesn't allow it, so that it comes back later. */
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
