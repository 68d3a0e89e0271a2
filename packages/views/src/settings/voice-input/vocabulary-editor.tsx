/*
 * Shows the saved words as removable chips, followed by a text field that is left out once the
 * list holds MOST_WORDS words. The list lives in the voice settings store, while the unfinished
 * word is local state. Enter and blur both end in `add`, which hands the text to the store.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { MOST_WORDS, useVoiceSettingsStore } from '@quorvel/core/voice/voice-settings.ts'
import { X } from 'lucide-react'
import { useState } from 'react'

/** Edits the list of names and terms that speech recognition should expect. Transcripts use the spelling from this list. */
export function VocabularyEditor({ label }: { label: string }) {
  const { t } = useT('settings')
  const { vocabulary, addWord, removeWord } = useVoiceSettingsStore()
  const [text, setText] = useState('')
  // Empties the field whatever the store does with the text, so a duplicate simply disappears from
  // it.
  const add = () => {
    addWord(text)
    setText('')
  }
  return (
    <div className="flex flex-wrap gap-1.5 rounded-input border border-input bg-surface p-1.5 has-[input:focus-visible]:outline-2 has-[input:focus-visible]:-outline-offset-1 has-[input:focus-visible]:outline-ring">
      {vocabulary.map((word) => (
        <span key={word} className="flex h-6 items-center gap-1 rounded-full bg-muted pr-1 pl-2.5 text-caption">
          {word}
          <button
            type="button"
            aria-label={t(($) => $.voice_input.vocabulary.remove, { word })}
            className="rounded-full p-0.5 text-muted-foreground hover:text-foreground"
            onClick={() => removeWord(word)}
          >
            <X size={12} />
          </button>
        </span>
      ))}
      {vocabulary.length < MOST_WORDS && (
        <input
          aria-label={label}
          placeholder={t(($) => $.voice_input.vocabulary.placeholder)}
          value={text}
          className="h-6 min-w-24 flex-1 bg-transparent px-1 text-label font-normal outline-none placeholder:text-faint-foreground"
          onChange={({ target }) => setText(target.value)}
          onKeyDown={(event) => {
            // During input method composition, Enter confirms a candidate and must not add the
            // half-finished word.
            if (event.key === 'Enter' && !isImeComposing(event.nativeEvent)) {
              event.preventDefault()
              add()
            }
            // The key handler runs before the field changes. Backspace on a single letter
            // therefore still sees that letter and only clears it; the next press removes the last
            // word.
            const last = vocabulary.at(-1)
            // Key repeat is ignored, so that holding the key to clear the field doesn't delete saved words.
            if (event.key === 'Backspace' && !event.repeat && text === '' && last !== undefined) removeWord(last)
          }}
          onBlur={() => {
            // Keeps a word that was typed without Enter. After Enter the field is empty, so blur
            // adds nothing more.
            if (text.trim() !== '') add()
          }}
        />
      )}
    </div>
  )
}
