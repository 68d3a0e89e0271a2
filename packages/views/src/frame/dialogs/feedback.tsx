import { Send } from 'lucide-react'
import type { ModalProps } from '../../modals/modal-props.ts'
import { PlaceholderModal } from '../../modals/placeholder-modal.tsx'

// placeholder: a message to the makers, with the error it is about
export default function FeedbackModal(props: ModalProps) {
  return <PlaceholderModal icon={Send} {...props} />
}
