import { prefersReducedMotion } from '@quorvel/ui/lib/motion.ts'

export const DOT_SPHERE_COLOR = 'oklch(0.78 0.13 264)'

export interface DotFieldOptions {
  /** Distance between neighbouring dots, in pixels. */
  dotGap?: number
  /** "travel" moves the spheres of light along paths; "wave" fades them in and out in place. */
  motion?: 'travel' | 'wave'
  sphereCount?: number
  /** In pixels, or as a percentage of the longer side of the canvas. */
  sphereRadius?: number | `${number}%`
  /** Radius of a dot at the centre of a sphere, in pixels. */
  dotRadiusMax?: number
  speed?: number
  bgColor?: string
  dotColor?: string
}

interface Point {
  x: number
  y: number
}

const at = (x: number, y: number): Point => ({ x, y })

/** Coordinates are fractions of the canvas size. Sphere number i takes entry i of each table, modulo the table's length. */
const SPHERE_PATHS: [from: Point, to: Point][] = [
  [at(0.1, 0.15), at(0.9, 0.45)],
  [at(0.95, 0.9), at(0.2, 0.6)],
  [at(0.2, 1), at(0.75, 0.1)],
]
const WAVE_SPHERE_ANCHORS = [at(0.18, 0.2), at(0.85, 0.38), at(0.3, 0.62), at(0.78, 0.85), at(0.1, 0.95)]
const SPHERE_PROFILES = [
  { phase: 0.2, radius: 1.25, dot: 1, speed: 1 },
  { phase: 0.55, radius: 0.9, dot: 0.85, speed: 0.8 },
  { phase: 0.85, radius: 1.1, dot: 0.95, speed: 1.2 },
  { phase: 0.05, radius: 1.4, dot: 1, speed: 0.7 },
  { phase: 0.4, radius: 0.8, dot: 0.8, speed: 1.1 },
]

const PROGRESS_PER_FRAME = { wave: 0.0021, travel: 0.0035 }
/** More pixels would cost time without a visible difference. */
const MAX_PIXEL_RATIO = 2
const FAINTEST = 0.01

const easeInOutSine = (progress: number) => 0.5 - 0.5 * Math.cos(Math.PI * progress)
const getWaveOpacity = (progress: number) => Math.sin(Math.PI * progress) ** 2
const getTravelOpacity = (progress: number) => Math.min(1, 4 * Math.sin(Math.PI * progress))

interface Sphere {
  centre: Point
  radius: number
  dotRadius: number
  opacity: number
  progress: number
  profile: (typeof SPHERE_PROFILES)[number]
  path: [Point, Point]
}

/** Animates a grid of dots that light up within moving spheres. Returns a function that stops it. */
export function drawDotField(canvas: HTMLCanvasElement, options: DotFieldOptions = {}): () => void {
  const {
    dotGap = 20,
    motion = 'travel',
    sphereCount = 3,
    sphereRadius = 200,
    dotRadiusMax = 3,
    speed = 0.18,
    bgColor = 'oklch(0.145 0 0)',
    dotColor = DOT_SPHERE_COLOR,
  } = options
  const context = canvas.getContext('2d')
  if (!context) return () => {}
  const isStill = prefersReducedMotion()
  let [width, height] = [1, 1]

  const spheres = Array.from({ length: Math.max(1, sphereCount) }, (_, index): Sphere => {
    const profile = SPHERE_PROFILES[index % SPHERE_PROFILES.length]!
    const anchor = WAVE_SPHERE_ANCHORS[index % WAVE_SPHERE_ANCHORS.length]!
    return {
      centre: at(0, 0),
      radius: 0,
      dotRadius: dotRadiusMax * profile.dot,
      opacity: 0,
      progress: profile.phase,
      profile,
      path: motion === 'wave' ? [anchor, anchor] : SPHERE_PATHS[index % SPHERE_PATHS.length]!,
    }
  })

  const place = (sphere: Sphere) => {
    const { progress } = sphere
    const [from, to] = sphere.path
    const way = easeInOutSine(progress)
    sphere.centre = at((from.x + (to.x - from.x) * way) * width, (from.y + (to.y - from.y) * way) * height)
    sphere.opacity = motion === 'wave' ? getWaveOpacity(progress) : getTravelOpacity(progress)
  }

  const draw = () => {
    const [columns, rows] = [Math.floor(width / dotGap) + 2, Math.floor(height / dotGap) + 1]
    const left = Math.round((width - (columns - 1) * dotGap) / 2)
    const top = Math.round((height - (rows - 1) * dotGap) / 2)
    context.globalAlpha = 1
    context.fillStyle = bgColor
    context.fillRect(0, 0, width, height)
    // Additive blending: dots are brighter where spheres overlap.
    context.globalCompositeOperation = 'lighter'
    context.fillStyle = dotColor
    for (const { centre, radius, dotRadius, opacity } of spheres) {
      if (opacity <= FAINTEST) continue
      for (let row = 0; row < rows; row += 1) {
        const y = top + row * dotGap
        const shift = row % 2 === 0 ? dotGap / 2 : 0
        for (let column = 0; column < columns; column += 1) {
          const x = left + column * dotGap - shift
          const light = 1 - Math.hypot(x - centre.x, y - centre.y) / radius
          if (light <= 0) continue
          context.globalAlpha = light * opacity
          context.beginPath()
          context.arc(x, y, light * dotRadius, 0, 2 * Math.PI)
          context.fill()
        }
      }
    }
    context.globalCompositeOperation = 'source-over'
  }

  const measure = () => {
    const box = canvas.getBoundingClientRect()
    width = Math.max(1, Math.floor(box.width))
    height = Math.max(1, Math.floor(box.height))
    const ratio = Math.min(devicePixelRatio || 1, MAX_PIXEL_RATIO)
    canvas.width = Math.floor(width * ratio)
    canvas.height = Math.floor(height * ratio)
    context.setTransform(ratio, 0, 0, ratio, 0, 0)
    const base =
      typeof sphereRadius === 'number'
        ? sphereRadius
        : (Number.parseFloat(sphereRadius) / 100) * Math.max(width, height)
    for (const sphere of spheres) {
      sphere.radius = base * sphere.profile.radius
      place(sphere)
    }
    // Resizing a canvas clears it.
    draw()
  }

  let frame = 0
  const advance = () => {
    frame = requestAnimationFrame(advance)
    // Narrow windows hide the canvas, so there is nothing to draw.
    if (canvas.offsetParent === null) return
    for (const sphere of spheres) {
      sphere.progress = (sphere.progress + speed * sphere.profile.speed * PROGRESS_PER_FRAME[motion]) % 1
      place(sphere)
    }
    draw()
  }

  measure()
  const sizes = new ResizeObserver(measure)
  sizes.observe(canvas)
  if (!isStill) frame = requestAnimationFrame(advance)
  return () => {
    sizes.disconnect()
    cancelAnimationFrame(frame)
  }
}
