/*
 * Lets `typesetMath` fill an empty span after React has rendered it, and marks the formula as wide
 * if it turns out wider than its parent.
 */
import { useLayoutEffect, useRef } from 'react'
import { typesetMath } from '../editor/extensions/node-views/typeset-math.ts'

interface RichMathProps {
  expression: string
  isDisplay: boolean
}

export function RichMath({ expression, isDisplay }: RichMathProps) {
  const place = useRef<HTMLSpanElement>(null)
  useLayoutEffect(() => {
    const span = place.current!
    const typeset = async () => {
      await typesetMath(span, expression, isDisplay)
      // Only measures long ones, because that takes time.
      const width = expression.length > 50 ? span.parentElement?.clientWidth : undefined
      // With 50 characters or fewer, `width` is undefined, so a mark left by a longer expression
      // is removed.
      span.toggleAttribute('data-wide', Boolean(width && span.offsetWidth > width))
    }
    void typeset()
  }, [expression, isDisplay])
  return <span ref={place} data-type={isDisplay ? 'block-math' : 'inline-math'} />
}
