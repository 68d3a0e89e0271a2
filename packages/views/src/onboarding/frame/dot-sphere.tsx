import { useEffect, useRef } from 'react'
import { drawDotField, type DotFieldOptions } from './dot-field.ts'

/** An animated backdrop that fills its container. The container must hide it from assistive technology. */
export function DotSphere({
  dotGap,
  motion,
  sphereCount,
  sphereRadius,
  dotRadiusMax,
  speed,
  bgColor,
  dotColor,
}: DotFieldOptions) {
  const canvas = useRef<HTMLCanvasElement>(null)
  useEffect(
    () =>
      drawDotField(canvas.current!, {
        dotGap,
        motion,
        sphereCount,
        sphereRadius,
        dotRadiusMax,
        speed,
        bgColor,
        dotColor,
      }),
    [dotGap, motion, sphereCount, sphereRadius, dotRadiusMax, speed, bgColor, dotColor],
  )
  return <canvas ref={canvas} className="absolute inset-0 size-full" />
}
