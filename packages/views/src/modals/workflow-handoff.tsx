import { ArrowRightLeft } from 'lucide-react'
import type { ModalProps } from './modal-props.ts'
import { PlaceholderModal } from './placeholder-modal.tsx'

// placeholder: whom a step hands an issue to
export default function WorkflowHandoffModal(props: ModalProps) {
  return <PlaceholderModal icon={ArrowRightLeft} {...props} />
}
