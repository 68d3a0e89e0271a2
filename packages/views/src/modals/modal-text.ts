import type { ModalProps } from './modal-props.ts'

/** Reads a string from the data that a dialog was opened with, or returns an empty one. */
export function modalText(data: ModalProps['data'], field: string): string {
  const value = data?.[field]
  return typeof value === 'string' ? value : ''
}
