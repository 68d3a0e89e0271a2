import { Play } from 'lucide-react'
import type { ModalProps } from './modal-props.ts'
import { PlaceholderModal } from './placeholder-modal.tsx'

// placeholder: the question before a change starts agents
export default function RunConfirmModal(props: ModalProps) {
  return <PlaceholderModal icon={Play} {...props} />
}
