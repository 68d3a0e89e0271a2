import { CornerDownRight } from 'lucide-react'
import type { ModalProps } from './modal-props.ts'
import { PlaceholderModal } from './placeholder-modal.tsx'

// placeholder: an existing issue that becomes a sub-issue
export default function AddChildIssueModal(props: ModalProps) {
  return <PlaceholderModal icon={CornerDownRight} {...props} />
}
