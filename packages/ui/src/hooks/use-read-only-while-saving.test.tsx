import { useState, type ReactNode } from 'react'
import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import '../styles.css'
import { Button } from '../components/button.tsx'
import { Dialog, DialogContent, DialogFooter, DialogTitle } from '../components/dialog.tsx'
import { Input } from '../components/input.tsx'
import { Textarea } from '../components/textarea.tsx'
import { useIsBusy } from './use-blocks-closing.ts'

const keys = (text: string) => userEvent.keyboard(text)
const field = page.getByLabelText('Text', { exact: true })
const dialog = page.getByRole('dialog')

/** Counts how often the form was sent. Each request waits until `answer` is called. */
const server = { sent: 0, answer: (_isSaved: boolean) => {} }

function ReportBusy({ isBusy }: { isBusy: boolean }) {
  useIsBusy(isBusy)
  return null
}

function Form({ children }: { children: ReactNode }) {
  const [open, setOpen] = useState(true)
  const [isSaving, setSaving] = useState(false)
  const save = async () => {
    server.sent++
    setSaving(true)
    const isSaved = await new Promise<boolean>((resolve) => (server.answer = resolve))
    setSaving(false)
    if (isSaved) setOpen(false)
  }
  return (
    <Dialog open={open} onOpenChange={setOpen}>
      <DialogContent>
        {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- the send key works in every field */}
        <form
          onSubmit={(event) => {
            event.preventDefault()
            void save()
          }}
          onKeyDown={(event) => event.key === 'Enter' && event.ctrlKey && void save()}
        >
          <ReportBusy isBusy={isSaving} />
          <DialogTitle>Squad</DialogTitle>
          {children}
          <DialogFooter>
            <Button type="submit" loading={isSaving}>
              Create
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  )
}

it.each([
  { what: 'a line', children: <Input aria-label="Text" />, send: '{Enter}' },
  { what: 'a text', children: <Textarea aria-label="Text" />, send: '{Control>}{Enter}{/Control}' },
  {
    what: 'an editor',
    children: <div contentEditable suppressContentEditableWarning role="textbox" aria-label="Text" />,
    send: '{Control>}{Enter}{/Control}',
  },
])('$what ignores keys while its dialog is being saved, and goes on at its caret if that fails', async (form) => {
  server.sent = 0
  await render(<Form>{form.children}</Form>)
  const text = () => {
    const element = field.element()
    return element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement
      ? element.value
      : element.textContent
  }
  await field.click()
  await keys(`Nightshift{ArrowLeft>5/}${form.send}`)
  await expect.element(page.getByRole('button', { name: 'Create' })).toHaveAttribute('data-loading')
  await keys(`late{Backspace}{Enter}${form.send}{Escape}`)
  expect([text(), server.sent]).toEqual(['Nightshift', 1])
  await expect.element(dialog).toBeVisible()

  server.answer(false)
  await expect.element(page.getByRole('button', { name: 'Create' })).not.toHaveAttribute('data-loading')
  await keys(' ')
  expect(text()?.replace('\u00a0', ' ')).toBe('Night shift')
  await keys(form.send)
  server.answer(true)
  await expect.element(dialog).not.toBeInTheDocument()
})
