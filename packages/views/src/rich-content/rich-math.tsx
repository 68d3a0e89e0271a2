import { useLayoutEffect, useRef } from 'react'
import { typesetMath } from '../editor/extensions/node-views/typeset-math.ts'

interface RichMathProps {
  expression: string
  isDisplay: boolean
}

export function RichMath({ expression, isDisplay }: RichMathProps) {
  const place = useRef<HTMLSpanElement>(null)
  useLayoutEffect(() => void typesetMath(place.current!, expression, isDisplay), [expression, isDisplay])
  return <span ref={place} data-type={isDisplay ? 'block-math' : 'inline-math'} />
}
