/*
 * Turns image files into logo components with the same props as the inline ones. `currentColor`
 * inside an image doesn't follow the text colour of the page, so the files must bring their own
 * colours.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import type { MarkProps } from './mark.tsx'
import antigravity from './pictures/antigravity.svg'
import codearts from './pictures/codearts.svg'
import deveco from './pictures/deveco.svg'
import hermes from './pictures/hermes.svg'
import qwen from './pictures/qwen.svg'
import trae from './pictures/trae.svg'

/**
 * `shape` holds extra classes for one picture, such as rounded corners.
 */
const picture = (src: string, shape?: string) =>
  function Picture({ className }: MarkProps) {
    return <img src={src} alt="" aria-hidden className={cn('flex-none', className, shape)} />
  }

/** Provider logos with gradients or several shades. */
export const pictures = {
  AntigravityLogo: picture(antigravity),
  CodeArtsLogo: picture(codearts),
  DevecoLogo: picture(deveco),
  HermesLogo: picture(hermes, 'rounded-xs'),
  QwenLogo: picture(qwen),
  TraeLogo: picture(trae),
}
