/*
 * Lets a person choose a colour with the sliders, a typed code, a screen sample, a preset or a
 * random pick. The parent owns the hex value, while the panel keeps its own HSV position, because
 * the hex of a grey can't carry a hue. The sliders go through `commit`, which stores the HSV and
 * reports its hex. The other controls report just a hex, and the HSV follows once the parent
 * passes it back as `value`.
 */
import { PALETTE_PRESETS } from '@quorvel/core/appearance/palette.ts'
import { clamp } from '@quorvel/core/lib/clamp.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Popover, PopoverContent, PopoverTrigger, type PopoverContentProps } from '@quorvel/ui/components/popover.tsx'
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import { Dices, Pipette } from 'lucide-react'
import { useState, type KeyboardEvent, type PointerEvent, type ReactElement } from 'react'
import { clamp01, hexToHsv, hsvToHex, normalizeHex, randomOptionColor, type Hsv } from './colors.ts'

/**
 * Keep these in lower-case `#rrggbb`, because the panel marks the pressed preset by comparing the
 * strings exactly.
 */
export const COLOR_PICKER_PRESETS: readonly string[] = Object.values(PALETTE_PRESETS)

const START: Hsv = { h: 217, s: 0.72, v: 0.96 }

/** The EyeDropper API, which picks a colour from the screen. Not available in all browsers. */
interface EyeDropperConstructor {
  new (): { open: () => Promise<{ sRGBHex: string }> }
}
/**
 * Undefined in browsers without the API, in which case the panel leaves out the eyedropper button.
 */
const { EyeDropper } = globalThis as { EyeDropper?: EyeDropperConstructor }

interface ColorPickerPanelProps {
  value: string
  /** Called with `#rrggbb`. The component is controlled, so pass the new colour back as `value`. */
  onChange: (color: string) => void
}

interface ColorPickerProps extends ColorPickerPanelProps, Pick<PopoverContentProps, 'align'> {
  /** The button that opens the colour picker. */
  trigger: ReactElement
}

export const ColorPicker = ({ trigger, align = 'start', ...panel }: ColorPickerProps) => (
  <Popover isChanged={false}>
    <PopoverTrigger render={trigger} />
    <PopoverContent align={align} className="w-64">
      <ColorPickerPanel {...panel} />
    </PopoverContent>
  </Popover>
)

/** Returns the pointer's position within an element, from 0 to 1 in each direction. */
function positionIn({ currentTarget, clientX, clientY }: PointerEvent) {
  // Measured again on each event, so the result stays right if the page scrolls during a drag.
  // With a left edge at 100 and a width of 200, `clientX` 150 gives 0.25, and anything from 300 on
  // gives 1.
  const { left, top, width, height } = currentTarget.getBoundingClientRect()
  return { x: clamp01((clientX - left) / width), y: clamp01((clientY - top) / height) }
}

/** Returns pointer handlers for a slider. Captures the pointer, so that dragging continues outside the element. */
const onDrag = (apply: (position: { x: number; y: number }) => void) => ({
  onPointerDown(event: PointerEvent) {
    if (event.button !== 0) return
    event.currentTarget.setPointerCapture(event.pointerId)
    apply(positionIn(event))
  },
  onPointerMove(event: PointerEvent) {
    // `buttons` is a bit mask of the buttons held down, and bit 1 is the primary one. Without this
    // check, merely hovering over the slider would change the colour.
    if (event.buttons & 1) apply(positionIn(event))
  },
})

const thumb =
  'pointer-events-none absolute size-4 -translate-x-1/2 rounded-full border-2 border-white shadow-[0_0_0_1px_rgb(0_0_0/.35)]'
const percent = (part: number) => `${part * 100}%`

export function ColorPickerPanel({ value, onChange }: ColorPickerPanelProps) {
  const { t } = useT('common')
  // An unreadable `value` starts the sliders at START instead of failing.
  const [hsv, setHsv] = useState<Hsv>(() => hexToHsv(value) ?? START)
  // The raw text during editing, or undefined to show the current colour. Without it, the field
  // would turn "#3b8" into "#33BB88" while somebody is still typing.
  const [typed, setTyped] = useState<string>()
  const [seen, setSeen] = useState(value)
  const given = normalizeHex(value)
  // Adjusts the state during rendering, so that React renders again before it shows outdated
  // slider positions. `setSeen` must stay in this branch, as the condition would otherwise remain
  // true and the rendering would loop.
  if (value !== seen) {
    setSeen(value)
    // The HSV stays as it is if it already produces the given hex, which is the case after
    // `commit`. Hex codes round each channel: hue 6 at full saturation and brightness becomes
    // #ff1a00, which would come back as about 6.1. An unreadable value leaves the sliders alone
    // too.
    const next = hexToHsv(value)
    // Grey has no hue, and black has neither hue nor saturation. Keep the previous values, so that the sliders don't jump.
    if (next && hsvToHex(hsv) !== given)
      setHsv({
        h: next.s === 0 || next.v === 0 ? hsv.h : next.h,
        s: next.v === 0 ? hsv.s : next.s,
        v: next.v,
      })
  }
  const current = given ?? hsvToHex(hsv)
  const pureHue = `hsl(${hsv.h} 100% 50%)`

  // Drops any typed text, so that the code field shows the new colour.
  const report = (color: string) => {
    setTyped(undefined)
    onChange(color)
  }
  // Stores the position in addition to reporting the hex. For a grey, moving the hue doesn't
  // change the hex, so `value` alone couldn't move the thumb.
  const commit = (changes: Partial<Hsv>) => {
    const next = { ...hsv, ...changes }
    setHsv(next)
    report(hsvToHex(next))
  }
  // Keys that aren't in `steps`, such as Tab, keep their normal effect. For the others,
  // `preventDefault` stops the arrow keys from scrolling the page.
  const onKeys = (steps: Partial<Record<string, Partial<Hsv>>>) => (event: KeyboardEvent) => {
    const changes = steps[event.key]
    if (!changes) return
    event.preventDefault()
    commit(changes)
  }
  const areaKeys = (event: KeyboardEvent) => {
    const step = event.shiftKey ? 0.1 : 0.02
    onKeys({
      ArrowLeft: { s: clamp01(hsv.s - step) },
      ArrowRight: { s: clamp01(hsv.s + step) },
      ArrowUp: { v: clamp01(hsv.v + step) },
      ArrowDown: { v: clamp01(hsv.v - step) },
    })(event)
  }
  const hueKeys = (event: KeyboardEvent) => {
    const step = event.shiftKey ? 15 : 3
    // The hue stops at the ends instead of wrapping around: ArrowRight at 359 gives 360, not 2.
    const [less, more] = [{ h: clamp(hsv.h - step, 0, 360) }, { h: clamp(hsv.h + step, 0, 360) }]
    onKeys({ ArrowLeft: less, ArrowDown: less, ArrowRight: more, ArrowUp: more })(event)
  }
  // Call this directly from a click, because browsers open the eyedropper only in response to a
  // user action.
  const sample = async (Sampler: EyeDropperConstructor) => {
    try {
      const { sRGBHex } = await new Sampler().open()
      const color = normalizeHex(sRGBHex)
      if (color) report(color)
    } catch {
      // The user has cancelled the colour selection.
    }
  }

  return (
    <div className="flex flex-col gap-3">
      <div
        role="slider"
        tabIndex={0}
        aria-label={t(($) => $.color_picker.saturation)}
        aria-valuemin={0}
        aria-valuemax={100}
        aria-valuenow={Math.round(hsv.v * 100)}
        aria-valuetext={`${Math.round(hsv.s * 100)}%, ${Math.round(hsv.v * 100)}%`}
        onKeyDown={areaKeys}
        {...onDrag(({ x, y }) => commit({ s: x, v: 1 - y }))}
        className="relative h-36 cursor-crosshair touch-none rounded-md"
        style={{
          backgroundColor: pureHue,
          backgroundImage: 'linear-gradient(to top, #000, transparent), linear-gradient(to right, #fff, transparent)',
        }}
      >
        <span
          className={cn(thumb, '-translate-y-1/2')}
          style={{ left: percent(hsv.s), top: percent(1 - hsv.v), backgroundColor: current }}
        />
      </div>
      <div className="flex items-center gap-2">
        {EyeDropper && (
          <IconButton
            size="icon-xs"
            label={t(($) => $.color_picker.eyedropper)}
            onClick={() => void sample(EyeDropper)}
          >
            <Pipette />
          </IconButton>
        )}
        <div
          role="slider"
          tabIndex={0}
          aria-label={t(($) => $.color_picker.hue)}
          aria-valuemin={0}
          aria-valuemax={360}
          aria-valuenow={Math.round(hsv.h)}
          onKeyDown={hueKeys}
          {...onDrag(({ x }) => commit({ h: 360 * x }))}
          className="relative h-3 flex-1 cursor-pointer touch-none rounded-full bg-[linear-gradient(to_right,#f00,#ff0,#0f0,#0ff,#00f,#f0f,#f00)]"
        >
          <span
            className={cn(thumb, 'top-1/2 -translate-y-1/2')}
            style={{ left: percent(hsv.h / 360), backgroundColor: pureHue }}
          />
        </div>
      </div>
      <div className="flex items-center gap-2">
        <span aria-hidden className="size-6 flex-none rounded-full" style={{ backgroundColor: current }} />
        <Input
          ref={focusOnMount}
          value={typed ?? current.toUpperCase()}
          spellCheck={false}
          aria-label={t(($) => $.color_picker.hex)}
          className="h-7 font-mono text-caption"
          onChange={({ target }) => {
            setTyped(target.value)
            // Calls `onChange` instead of `report`, which would clear the typed text. A short code
            // such as "#3b8" thus changes the colour at once, and the person can still go on to
            // six digits. Incomplete codes aren't reported.
            const color = normalizeHex(target.value)
            if (color) onChange(color)
          }}
          onBlur={() => setTyped(undefined)}
          onKeyDown={(event) => {
            // An Enter that confirms an IME composition belongs to the input method, so it is
            // ignored here.
            if (event.key !== 'Enter' || isImeComposing(event.nativeEvent)) return
            // Prevents Enter from also submitting a surrounding form.
            event.preventDefault()
            // Valid codes were already reported during typing, so there is nothing left to save.
            // The field just returns to the current colour, also from unfinished text such as
            // "#12".
            setTyped(undefined)
          }}
        />
      </div>
      <div className="flex flex-col gap-1.5">
        <div className="flex items-center justify-between text-caption text-muted-foreground">
          {t(($) => $.color_picker.presets)}
          <Button variant="ghost" size="xs" onClick={() => report(randomOptionColor(value))}>
            <Dices />
            {t(($) => $.color_picker.random)}
          </Button>
        </div>
        <div className="flex justify-between">
          {COLOR_PICKER_PRESETS.map((color) => (
            <button
              key={color}
              type="button"
              aria-label={color}
              aria-pressed={color === current}
              onClick={() => report(color)}
              className="size-5 rounded-full aria-pressed:ring-2 aria-pressed:ring-ring aria-pressed:ring-offset-2 aria-pressed:ring-offset-popover"
              style={{ backgroundColor: color }}
            />
          ))}
        </div>
      </div>
    </div>
  )
}
