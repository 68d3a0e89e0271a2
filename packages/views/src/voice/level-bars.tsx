import { useVoiceMeter } from './dictation.ts'

/** `back` is the level that a bar shows, counted back from the newest. `share` scales its height. */
const BARS = [
  { back: 3, share: 0.7 },
  { back: 1, share: 1 },
  { back: 5, share: 0.8 },
]

export function LevelBars() {
  const levels = useVoiceMeter((meter) => meter.levels)
  return (
    <span aria-hidden className="flex h-3.5 items-center gap-0.5">
      {BARS.map(({ back, share }) => {
        const height = Math.min(100, Math.max(22, (levels.at(-back) ?? 0) * share * 130))
        return (
          <span
            key={back}
            className="w-[3px] rounded-full bg-current transition-[height] duration-75"
            style={{ height: `${height}%` }}
          />
        )
      })}
    </span>
  )
}
