import { Trash2 } from 'lucide-react'
import type { ModalProps } from './modal-props.ts'
import { PlaceholderModal } from './placeholder-modal.tsx'

// placeholder: the question before an issue is deleted
export default function DeleteIssueConfirmModal(props: ModalProps) {
  return <PlaceholderModal icon={Trash2} {...props} />
}
