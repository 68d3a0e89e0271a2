export const PASTED_TEXT_FILENAME = 'pasted-text.txt'

interface PastedText {
  text: string
  putBack?: () => boolean
}

/** Beside the files and not on them, so that uploads see ordinary files. */
const pastedTexts = new WeakMap<File, PastedText>()

/** Remembers the text that a file was made from. Nothing else holds it until the file is uploaded. */
export function markPastedTextFile(file: File, text: string): File {
  pastedTexts.set(file, { text })
  return file
}

/** The text that a file was made from when it was pasted. Nothing for files that always were files. */
export const pastedTextSource = (file: File): string | undefined => pastedTexts.get(file)?.text

export function setPutBack(file: File, putBack: (text: string) => boolean): void {
  const pasted = pastedTexts.get(file)
  if (pasted) pasted.putBack = () => putBack(pasted.text)
}

/**
 * For uploads that failed: puts a pasted text where it was pasted, in place of its file. False when there is no such text, or no
 * such place any more.
 */
export const restorePastedText = (file: File): boolean => pastedTexts.get(file)?.putBack?.() ?? false
