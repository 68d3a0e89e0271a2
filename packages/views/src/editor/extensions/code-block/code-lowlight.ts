import type { LanguageFn, Mode } from 'highlight.js'
import scala from 'highlight.js/lib/languages/scala'
import { common, createLowlight } from 'lowlight'

/** Returns a grammar whose parts were changed by `change`. */
function changeModes(grammar: LanguageFn, change: (mode: Mode) => void): LanguageFn {
  return (highlighter) => {
    const language = grammar(highlighter)
    const modes = new Set<Mode>([language])
    // The loop also visits the parts that are added to the set while it runs.
    for (const mode of modes) {
      change(mode)
      for (const part of [mode.contains, mode.variants, mode.starts].flat())
        if (part && part !== 'self') modes.add(part)
    }
    return language
  }
}

/** The languages that others contain, such as JavaScript in HTML. */
const embedded = ['bash', 'css', 'graphql', 'javascript', 'php', 'python', 'xml']
const embeddedName = (language: string) => `embedded-${language}`

/**
 * Whether this language is used for the commands in a console. If `subLanguage` is an array, each command is highlighted separately.
 * Otherwise, each unclosed bracket would slow down all later commands.
 */
const isCommand = (language: string) => language === 'bash' || language === 'python'

/**
 * Embedded languages contain no others. A short text could otherwise nest thousands of them, such as scripts in HTML in scripts, and
 * block the page for seconds.
 */
const baseLowlight = createLowlight({
  // Before the others, which then take over the aliases.
  ...Object.fromEntries(
    embedded.map((name) => [embeddedName(name), changeModes(common[name]!, (mode) => delete mode.subLanguage)]),
  ),
  ...Object.fromEntries(
    Object.entries({ ...common, scala }).map(([name, grammar]) => [
      name,
      changeModes(grammar, (mode) => {
        const { subLanguage } = mode
        if (Array.isArray(subLanguage)) mode.subLanguage = subLanguage.map(embeddedName)
        else if (subLanguage)
          mode.subLanguage = isCommand(subLanguage) ? [embeddedName(subLanguage)] : embeddedName(subLanguage)
      }),
    ]),
  ),
})

/**
 * Code has one of these signs in each line or two, and no very long lines. Many grammars search the rest of the line, or the text up to
 * the next sign, after each letter. That would block the page for seconds or minutes.
 */
const tooLong = /[^(){}<>=:;,/]{1000}|.{1000}/

/**
 * The languages that can be highlighted. Code in any other language stays plain, because detecting it would try
 * all of them on every keystroke.
 */
export const codeLowlight = {
  registered: baseLowlight.registered,
  highlight: (language: string, code: string): ReturnType<typeof baseLowlight.highlight> =>
    baseLowlight.highlight(tooLong.test(code) ? 'plaintext' : language, code),
  highlightAuto: (code: string): ReturnType<typeof baseLowlight.highlight> => baseLowlight.highlight('plaintext', code),
}

export type CodeGrammars = typeof codeLowlight
