import scala from 'highlight.js/lib/languages/scala'
import { common, createLowlight } from 'lowlight'

const baseLowlight = createLowlight({ ...common, scala })

/**
 * Code has one of these signs in each line or two. Many grammars look for the next one after each letter, and would block the page
 * for seconds or minutes if a long text has none.
 */
const withoutSigns = /[^(){}<>=:;,/]{1000}/

/**
 * The languages that can be highlighted. Code in any other language stays plain, because detecting it would try
 * all of them on every keystroke.
 */
export const codeLowlight = {
  registered: baseLowlight.registered,
  highlight: (language: string, code: string): ReturnType<typeof baseLowlight.highlight> =>
    baseLowlight.highlight(withoutSigns.test(code) ? 'plaintext' : language, code),
  highlightAuto: (code: string): ReturnType<typeof baseLowlight.highlight> => baseLowlight.highlight('plaintext', code),
}

export type CodeGrammars = typeof codeLowlight
