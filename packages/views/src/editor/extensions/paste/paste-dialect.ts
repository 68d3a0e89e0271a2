import { CjkFriendlyState } from '../../schema/dialect/cjk-friendly-state.ts'
import { highlight } from '../../schema/dialect/inline-rules.ts'
import { createDialect } from '../../schema/dialect/parser.ts'

const wordEnd = /[\p{Script=Latin}\p{N}]$/u
const beforeWords = /(?:^|[\s\p{Ps}\p{Pi}"'—*_~=\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}])$/u
const wordsStart = /^["'\p{Ps}\p{Pi}`*_~=]*[\p{L}\p{N}]/u
const wordsEnd = /[\p{L}\p{N}.,:;!?%"'\p{Pe}\p{Pf}`*_~=]$/u
const afterWords = /^(?![\p{Script=Latin}\p{N}/])/u

/** Finds emphasis only around words on one line. */
class PastedState extends CjkFriendlyState {
  /** The position of the last sign that can open emphasis, or of a later one on the same line. */
  readonly #last = new Map<string, number>()

  override scanDelims(start: number, canSplitWord: boolean): ReturnType<CjkFriendlyState['scanDelims']> {
    const { length, can_open, can_close } = super.scanDelims(start, canSplitWord)
    const before = this.src.slice(Math.max(0, start - 2), start)
    const after = this.src.slice(start + length, start + length + 4)
    const sign = this.src[start]!
    // Single signs are also common in commands, as in "*.ts", "a*b" and "~/bin".
    const opens =
      length > 1 ? !wordEnd.test(before) && !after.startsWith('/') : beforeWords.test(before) && wordsStart.test(after)
    const closes = length > 1 || (wordsEnd.test(before) && afterWords.test(after))
    const isSameLine = !this.src.slice(this.#last.get(sign), start).includes('\n')
    if (isSameLine || opens) this.#last.set(sign, start)
    return { length, can_open: can_open && opens, can_close: can_close && closes && isSameLine }
  }
}

/**
 * The parser for pasted plain text. It is stricter than the one for stored texts, because a command such as
 * `find . -name "*.log" -o -name "*.tmp"` must keep its signs.
 */
export const pasteDialect = createDialect()
pasteDialect.inline.State = PastedState
pasteDialect.inline.ruler.disable('singleTilde')
pasteDialect.inline.ruler.at(
  'highlight',
  (state, silent) => !wordEnd.test(state.src.charAt(state.pos - 1)) && highlight(state, silent),
)
