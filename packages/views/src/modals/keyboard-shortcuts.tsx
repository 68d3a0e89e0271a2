import { Keyboard } from 'lucide-react'
import type { ModalProps } from './modal-props.ts'
import { PlaceholderModal } from './placeholder-modal.tsx'

// placeholder: all keys at a glance
export default function KeyboardShortcutsModal(props: ModalProps) {
  return <PlaceholderModal icon={Keyboard} {...props} />
}
