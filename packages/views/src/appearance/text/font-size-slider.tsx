/*
 * Draws a slider between a small and a large letter, with the current size written beside it. It
 * reports only sizes from the given list.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Slider } from '@quorvel/ui/components/slider.tsx'

interface FontSizeSliderProps<Size extends number> {
  label: string
  /** The available sizes in ascending order. */
  sizes: readonly Size[]
  /**
   * A plain number, since the size shown may come from another setting with a different list of
   * sizes.
   */
  value: number
  isDefault: boolean
  onChange: (size: Size) => void
}

export function FontSizeSlider<Size extends number>({
  label,
  sizes,
  value,
  isDefault,
  onChange,
}: FontSizeSliderProps<Size>) {
  const { t } = useT('settings')
  return (
    <div className="flex items-center gap-2.5">
      <span aria-hidden className="text-caption">
        A
      </span>
      <Slider
        aria-label={label}
        min={sizes[0]!}
        max={sizes.at(-1)!}
        step={1}
        value={value}
        onValueChange={(next) => {
          // The slider moves in steps of 1, but the list may have gaps. With sizes 14, 16 and 18,
          // a 15 is ignored. The lookup also gives the result the type `Size`.
          const size = sizes.find((allowed) => allowed === next)
          if (size !== undefined && size !== value) onChange(size)
        }}
      />
      <span aria-hidden className="text-title">
        A
      </span>
      <span className="min-w-[calc(6rem*var(--font-scale))] flex-none text-right text-caption whitespace-nowrap tabular-nums">
        {isDefault
          ? t(($) => $.appearance.font_size.default, { size: value })
          : t(($) => $.appearance.font_size.value, { size: value })}
      </span>
    </div>
  )
}
