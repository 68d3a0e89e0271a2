import type { ModalProps } from './modal-props.ts'

/** A text that a dialog was opened with, or an empty one. */
export function modalText(data: ModalProps['data'], field: string): string {
  const value = data?.[field]
  return typeof value === 'string' ? value : ''
}
