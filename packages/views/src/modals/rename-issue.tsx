import { Pencil } from 'lucide-react'
import type { ModalProps } from './modal-props.ts'
import { PlaceholderModal } from './placeholder-modal.tsx'

// placeholder: another title for an issue
export default function RenameIssueModal(props: ModalProps) {
  return <PlaceholderModal icon={Pencil} {...props} />
}
