import scala from 'highlight.js/lib/languages/scala'
import { common, createLowlight } from 'lowlight'

const baseLowlight = createLowlight({ ...common, scala })

/**
 * The languages that can be highlighted. Code in any other language stays plain, because detecting it would try
 * all of them on every keystroke.
 */
export const codeLowlight = {
  registered: baseLowlight.registered,
  highlight: baseLowlight.highlight,
  highlightAuto: (code: string): ReturnType<typeof baseLowlight.highlight> => baseLowlight.highlight('plaintext', code),
}

export type CodeGrammars = typeof codeLowlight
