import { CornerLeftUp } from 'lucide-react'
import type { ModalProps } from './modal-props.ts'
import { PlaceholderModal } from './placeholder-modal.tsx'

// placeholder: the issue that an issue belongs under
export default function SetParentIssueModal(props: ModalProps) {
  return <PlaceholderModal icon={CornerLeftUp} {...props} />
}
