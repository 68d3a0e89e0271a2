/*
 * Turns pointer and focus events of the rail and the outline into one landmark id, or undefined
 * for closed, and hands it to the callback. Pointer moves are gathered into one animation frame,
 * which scales the ticks, remembers the nearest one and starts the opening delay if nothing is
 * open. Leaving starts a closing delay, which entering again cancels. The owner attaches both
 * elements and calls `stop` on unmount.
 */
import { prefersReducedMotion } from '@quorvel/ui/lib/motion.ts'

const OPEN_AFTER_MS = 120
const CLOSE_AFTER_MS = 250
/**
 * The tick under the pointer grows to 1.9, one 16 px away to 1 + 0.9 × cos²(45°) = 1.45, and from
 * 32 px on the scale is 1.
 */
const WAVE_PX = 32
const WAVE_GROWTH = 0.9

/** The horizontal scale of a tick by its distance from the pointer. */
const waveScale = (distance: number) =>
  Math.abs(distance) >= WAVE_PX ? 1 : 1 + WAVE_GROWTH * Math.cos((distance / WAVE_PX) * (Math.PI / 2)) ** 2

/** Decides by pointer and focus which landmark the outline shows. Animates the ticks directly, without rendering. */
export class MinimapPreview {
  #root: HTMLElement | null = null
  #rail: HTMLElement | null = null
  readonly #onChange: (id: string | undefined) => void
  #isOpen = false
  #pointerY: number | undefined
  #pendingId: string | undefined
  /**
   * Zero means that no frame is requested.
   */
  #frame = 0
  #opening: ReturnType<typeof setTimeout> | undefined
  #closing: ReturnType<typeof setTimeout> | undefined

  constructor(onChange: (id: string | undefined) => void) {
    this.#onChange = onChange
  }

  readonly attachRoot = (element: HTMLElement | null): void => void (this.#root = element)
  readonly attachRail = (element: HTMLElement | null): void => void (this.#rail = element)

  /** Focuses the first of these landmarks that has a tick. */
  focusTick(ids: readonly string[]): void {
    const ticks = ids.map((id) => this.#rail?.querySelector<HTMLElement>(`[data-item-id="${CSS.escape(id)}"]`))
    ticks.find(Boolean)?.focus({ preventScroll: true })
  }

  readonly showAtOnce = (id: string | undefined): void => {
    if (!id) return
    this.keepOpen()
    this.#change(id)
  }

  readonly keepOpen = (): void => {
    clearTimeout(this.#closing)
    this.#closing = undefined
  }

  readonly closeSoon = (): void => {
    this.keepOpen()
    this.#cancelOpening()
    this.#closing = setTimeout(() => {
      // Focus inside the root outlasts the delay and keeps the outline open. It is read here and
      // not on blur, because during a blur event focus has not yet reached the next element.
      if (!this.#root?.contains(document.activeElement)) this.close()
    }, CLOSE_AFTER_MS)
  }

  readonly close = (): void => {
    this.keepOpen()
    this.#cancelOpening()
    this.#pendingId = undefined
    this.#change(undefined)
  }

  readonly movePointer = (clientY: number | undefined): void => {
    this.#pointerY = clientY
    this.#frame ||= requestAnimationFrame(() => this.#drawWave())
    if (clientY === undefined) this.closeSoon()
    else this.keepOpen()
  }

  stop(): void {
    cancelAnimationFrame(this.#frame)
    this.#frame = 0
    this.#cancelOpening()
    this.keepOpen()
  }

  #change(id: string | undefined): void {
    this.#isOpen = id !== undefined
    this.#onChange(id)
  }

  #cancelOpening(): void {
    clearTimeout(this.#opening)
    this.#opening = undefined
  }

  #drawWave(): void {
    this.#frame = 0
    const pointerY = this.#pointerY
    const isStill = prefersReducedMotion()
    const ticks = [...(this.#rail?.querySelectorAll<HTMLElement>('[data-item-id]') ?? [])]
    // All measurements come before the first style change, to avoid a layout for each tick.
    const distances = ticks.map((tick) => {
      const { top, height } = tick.getBoundingClientRect()
      return pointerY === undefined ? Infinity : pointerY - (top + height / 2)
    })
    let nearest = Infinity
    for (const [at, tick] of ticks.entries()) {
      const distance = distances[at]!
      const scale = isStill ? 1 : waveScale(distance)
      const mark = tick.querySelector<HTMLElement>('[data-mark]')
      // Once the inline value is removed, the scale classes of the tick apply again.
      if (scale > 1.001) mark?.style.setProperty('scale', `${scale.toFixed(3)} 1`)
      else mark?.style.removeProperty('scale')
      // Of two equally near ticks the earlier one wins. Without a pointer all distances are
      // infinite, so the pending id stays as it was.
      if (Math.abs(distance) >= nearest) continue
      nearest = Math.abs(distance)
      this.#pendingId = tick.dataset['itemId']
    }
    if (pointerY === undefined || !this.#pendingId) return
    if (this.#isOpen) this.#change(this.#pendingId)
    else
      this.#opening ??= setTimeout(() => {
        this.#opening = undefined
        if (this.#pointerY !== undefined) this.#change(this.#pendingId)
      }, OPEN_AFTER_MS)
  }
}
