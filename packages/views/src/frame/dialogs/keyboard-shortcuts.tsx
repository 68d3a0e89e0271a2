import { Keyboard } from 'lucide-react'
import type { ModalProps } from '../../modals/modal-props.ts'
import { PlaceholderModal } from '../../modals/placeholder-modal.tsx'

// placeholder: all keys at a glance
export default function KeyboardShortcutsModal(props: ModalProps) {
  return <PlaceholderModal icon={Keyboard} {...props} />
}
