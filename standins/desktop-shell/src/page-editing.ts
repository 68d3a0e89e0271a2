/** Scripts that run in pages for editing commands which the DevTools protocol lacks. */

export const replaceWord = (word: string, text: string): string => `{
  const [word, text] = ${JSON.stringify([word, text])}
  const field = document.activeElement
  const at = field?.value?.indexOf(word) ?? -1
  if (at >= 0) field.setSelectionRange(at, at + word.length)
  else window.find(word)
  document.execCommand('insertText', false, text)
}`

/** The image at a point, as an expression. */
export const imageAt = (x: number, y: number): string =>
  `document.elementsFromPoint(${x}, ${y}).find((element) => element instanceof HTMLImageElement)`

/** An image file, as an expression. */
export const imageFile = (base64: string): string =>
  `new Blob([Uint8Array.from(atob('${base64}'), (character) => character.charCodeAt(0))])`

/** Copies an image that is given as an expression. */
export const copyImage = (image: string): string => `(async () => {
  const bitmap = await createImageBitmap(${image})
  const canvas = Object.assign(document.createElement('canvas'), { width: bitmap.width, height: bitmap.height })
  canvas.getContext('2d').drawImage(bitmap, 0, 0)
  const png = new Promise((resolve) => canvas.toBlob(resolve))
  await navigator.clipboard.write([new ClipboardItem({ 'image/png': png })])
})()`
