import { useLayoutEffect, useRef } from 'react'
import { typesetMath } from '../editor/utils/typeset-math.ts'

export function RichMath({ expression }: { expression: string }) {
  const place = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => void typesetMath(place.current!, expression, true), [expression])
  return <div ref={place} data-type="block-math" />
}
