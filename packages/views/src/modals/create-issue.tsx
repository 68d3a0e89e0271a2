import { CircleDot } from 'lucide-react'
import type { ModalProps } from './modal-props.ts'
import { PlaceholderModal } from './placeholder-modal.tsx'

// placeholder: a new issue, written by hand or by an agent
export default function CreateIssueModal(props: ModalProps) {
  return <PlaceholderModal icon={CircleDot} {...props} />
}
