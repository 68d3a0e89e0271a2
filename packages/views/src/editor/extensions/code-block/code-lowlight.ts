import scala from 'highlight.js/lib/languages/scala'
import { common, createLowlight } from 'lowlight'

const baseLowlight = createLowlight({ ...common, scala })

/** The grammars of code in texts. Code in a language that none of them knows stays plain: guessing would try them all at every key. */
export const codeLowlight = {
  registered: baseLowlight.registered,
  highlight: baseLowlight.highlight,
  highlightAuto: (code: string): ReturnType<typeof baseLowlight.highlight> => baseLowlight.highlight('plaintext', code),
}

export type CodeGrammars = typeof codeLowlight
