/*
 * Draws the recent loudness levels as bars on a canvas that scrolls to the left. Meter reports
 * arrive through a store subscription and only replace local variables, while a separate animation
 * loop draws on each frame, so React doesn't render again per report. The mount effect starts
 * both, and the function it returns stops them.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { prefersReducedMotion } from '@quorvel/ui/lib/motion.ts'
import { useEffect, useRef } from 'react'
import { useVoiceMeter } from './dictation.ts'
import { METER_MS } from './microphone.ts'

/** In CSS pixels: distance between bars, width of a bar, width of the fade-out at the left edge. */
const WAVE_GEOMETRY = {
  strip: { pitch: 5, bar: 3, fade: 48 },
  hud: { pitch: 4.5, bar: 2.5, fade: 20 },
}
/**
 * Compared after the square root, so it corresponds to a raw level of 0.08² = 0.0064.
 */
const SILENCE = 0.08

/** Loudness is perceived on a curve: quiet sounds would hardly show on a linear scale. */
const perceived = (level: number) => Math.sqrt(level)
/**
 * Fast at first, then slower: half of the time gives 1 - 0.5³ = 0.875 of the growth.
 */
const easeOut = (progress: number) => 1 - (1 - progress) ** 3

function drawWave(canvas: HTMLCanvasElement, density: keyof typeof WAVE_GEOMETRY): () => void {
  const context = canvas.getContext('2d')
  if (!context) return () => {}
  const { pitch, bar, fade } = WAVE_GEOMETRY[density]
  const isStill = prefersReducedMotion()
  const colour = getComputedStyle(canvas).color
  let { levels } = useVoiceMeter.getState()
  let arrivedAt = performance.now()
  const unsubscribe = useVoiceMeter.subscribe((meter) => {
    levels = meter.levels
    arrivedAt = performance.now()
  })
  const measure = () => {
    // The backing store uses device pixels to stay sharp. Assigning a size also clears the canvas
    // and resets its context, so draw() sets the transform and fill again on each frame.
    canvas.width = Math.round(canvas.clientWidth * devicePixelRatio)
    canvas.height = Math.round(canvas.clientHeight * devicePixelRatio)
  }
  measure()
  const sizes = new ResizeObserver(measure)
  sizes.observe(canvas)

  let frame = 0
  const draw = () => {
    frame = requestAnimationFrame(draw)
    const [width, height] = [canvas.clientWidth, canvas.clientHeight]
    // Moves the bars by one step between two meter reports.
    const progress = isStill ? 1 : Math.min(1, (performance.now() - arrivedAt) / METER_MS)
    context.setTransform(devicePixelRatio, 0, 0, devicePixelRatio, 0, 0)
    context.clearRect(0, 0, width, height)
    context.fillStyle = colour
    for (let back = 0; back < Math.ceil(width / pitch) + 2; back += 1) {
      // With width 100 in 'strip', the newest bar moves from x = 97 to 92. After the next report
      // it is bar 1 and starts at 92, so the motion has no jump.
      const x = width - bar - (back + progress) * pitch
      if (x < -bar) break
      const edge = Math.min(1, Math.max(0, x / fade))
      // Missing levels count as 0, which fills the rest of the width with faint dots.
      const level = perceived(levels.at(-1 - back) ?? 0)
      const isSilent = level < SILENCE
      // Only the newest bar grows; older ones have reached their height.
      const grown = back === 0 ? level * easeOut(progress) : level
      const tall = isSilent ? bar : bar + (height - bar) * grown
      context.globalAlpha = isSilent ? 0.4 * edge : edge
      context.beginPath()
      context.roundRect(x, (height - tall) / 2, bar, tall, bar / 2)
      context.fill()
    }
  }
  frame = requestAnimationFrame(draw)
  return () => {
    cancelAnimationFrame(frame)
    sizes.disconnect()
    unsubscribe()
  }
}

interface WaveformProps {
  density: keyof typeof WAVE_GEOMETRY
  className?: string
}

/** The latest levels of the recording, newest at the right. */
export function Waveform({ density, className }: WaveformProps) {
  const canvas = useRef<HTMLCanvasElement>(null)
  useEffect(() => drawWave(canvas.current!, density), [density])
  return <canvas ref={canvas} aria-hidden className={cn('h-5 min-w-0', className)} />
}
