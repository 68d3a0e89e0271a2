/** Scripts that run in pages for editing commands which the DevTools protocol lacks. */

export const replaceWord = (word: string, text: string): string => `{
  const [word, text] = ${JSON.stringify([word, text])}
  const field = document.activeElement
  const at = field?.value?.indexOf(word) ?? -1
  if (at >= 0) field.setSelectionRange(at, at + word.length)
  else window.find(word)
  document.execCommand('insertText', false, text)
}`

export const copyImage = (x: number, y: number): string => `(async () => {
  const image = document.elementsFromPoint(${x}, ${y}).find((element) => element instanceof HTMLImageElement)
  const canvas = Object.assign(document.createElement('canvas'), { width: image.naturalWidth, height: image.naturalHeight })
  canvas.getContext('2d').drawImage(image, 0, 0)
  const png = new Promise((resolve) => canvas.toBlob(resolve))
  await navigator.clipboard.write([new ClipboardItem({ 'image/png': png })])
})()`
