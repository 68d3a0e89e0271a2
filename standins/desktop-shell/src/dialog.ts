/*
 * Answers an application's dialogs without native ones and keeps a record of each. Message boxes
 * and file pickers are recorded first and then wait for an answer: from the two Answers queues if
 * settings.doors is set, otherwise through ask, which shows a window to a person or, in headless
 * mode, treats the question as closed. Open and save dialogs share pick and differ in how they
 * shape its list of paths. Error boxes are recorded and logged without waiting.
 */
import type {
  MessageBoxOptions,
  MessageBoxReturnValue,
  OpenDialogOptions,
  OpenDialogReturnValue,
  SaveDialogOptions,
  SaveDialogReturnValue,
} from 'electron'
import { records } from './records.ts'
import { askPerson, type Question } from './dialog-window.ts'
import { settings } from './settings.ts'

/** Responses that tests have prepared for dialogs. Without one, a dialog stays open until the test provides it. */
class Answers<Answer> {
  /**
   * At most one of the two queues holds entries, because give stores an answer only if nobody
   * waits and take waits only if no answer is stored. Both are first in, first out, so dialogs get
   * their answers in the order in which they asked.
   */
  readonly #ready: Answer[] = []
  readonly #waiting: ((answer: Answer) => void)[] = []

  give(answer: Answer): void {
    const next = this.#waiting.shift()
    if (next) next(answer)
    else this.#ready.push(answer)
  }
  take(): Promise<Answer> {
    if (this.#ready.length) return Promise.resolve(this.#ready.shift()!)
    return new Promise((resolve) => this.#waiting.push(resolve))
  }
}
/** A button's label or index. */
export const boxAnswers = new Answers<string | number>()
/** The chosen paths. An empty list cancels the dialog. */
export const pickerAnswers = new Answers<string[]>()

/** Dialogs take the window they belong to as an optional first argument. */
const optionsOf = (values: unknown[]) => values.at(-1) as MessageBoxOptions & OpenDialogOptions & SaveDialogOptions

function ask(question: Question): Promise<string | number | undefined> {
  if (!settings.headless) return askPerson(question)
  console.warn(
    `[desktop-shell] Nobody can see this question, so it counts as closed: ${question.message || question.title}`,
  )
  return Promise.resolve(undefined)
}

async function showMessageBox(...values: unknown[]): Promise<MessageBoxReturnValue> {
  const options = optionsOf(values)
  const box: (typeof records.messageBoxes)[number] = { options }
  // Recorded before the answer arrives, so an open box is already in the records, still without a
  // response.
  records.messageBoxes.push(box)
  const buttons = options.buttons?.length ? options.buttons : ['OK']
  const closed = options.cancelId ?? 0
  const answer = settings.doors
    ? await boxAnswers.take()
    : await ask({
        title: options.title ?? '',
        message: options.message,
        detail: options.detail ?? '',
        buttons,
        preferred: options.defaultId ?? 0,
      })
  // With the buttons Save and Cancel, the label "Cancel" gives 1, and an unknown label gives -1,
  // which is rejected below. A closed box (undefined) gives cancelId, or 0 without one.
  const response = typeof answer === 'string' ? buttons.indexOf(answer) : (answer ?? closed)
  if (response < 0 || response >= buttons.length)
    throw new Error(
      `No button "${String(answer)}" in the message box "${options.message}". It has: ${buttons.join(', ')}`,
    )
  box.response = response
  return { response, checkboxChecked: options.checkboxChecked ?? false }
}

async function pick(options: OpenDialogOptions | SaveDialogOptions): Promise<string[]> {
  const picker: (typeof records.pickers)[number] = { options }
  records.pickers.push(picker)
  if (settings.doors) picker.filePaths = await pickerAnswers.take()
  else {
    const path = options.defaultPath ?? ''
    const buttons = [options.buttonLabel || 'OK', 'Cancel']
    const answer = await ask({
      title: options.title ?? '',
      message: options.message ?? '',
      detail: '',
      buttons,
      preferred: 0,
      path,
    })
    // Only a non-empty string is a path. A button index or a closed question becomes an empty
    // list, which both dialogs report as canceled.
    picker.filePaths = typeof answer === 'string' && answer ? [answer] : []
  }
  return picker.filePaths
}

export const dialog = {
  showMessageBox,
  async showOpenDialog(...values: unknown[]): Promise<OpenDialogReturnValue> {
    const filePaths = await pick(optionsOf(values))
    return { canceled: !filePaths.length, filePaths }
  },
  async showSaveDialog(...values: unknown[]): Promise<SaveDialogReturnValue> {
    const [filePath = ''] = await pick(optionsOf(values))
    return { canceled: !filePath, filePath }
  },
  showErrorBox(title: string, content: string): void {
    records.messageBoxes.push({ options: { type: 'error', title, message: content }, response: 0 })
    console.error(`${title}: ${content}`)
  },
}
