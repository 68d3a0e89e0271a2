import { OctagonMinus } from 'lucide-react'
import type { ModalProps } from './modal-props.ts'
import { PlaceholderModal } from './placeholder-modal.tsx'

// placeholder: what an issue waits for, or holds up
export default function AddBlockerIssueModal(props: ModalProps) {
  return <PlaceholderModal icon={OctagonMinus} {...props} />
}
