import { Copy } from 'lucide-react'
import type { ModalProps } from './modal-props.ts'
import { PlaceholderModal } from './placeholder-modal.tsx'

// placeholder: the issue that an issue repeats
export default function MarkDuplicateIssueModal(props: ModalProps) {
  return <PlaceholderModal icon={Copy} {...props} />
}
