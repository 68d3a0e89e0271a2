import { FolderPlus } from 'lucide-react'
import type { ModalProps } from './modal-props.ts'
import { PlaceholderModal } from './placeholder-modal.tsx'

// placeholder: existing issues that join a project
export default function AddProjectIssueModal(props: ModalProps) {
  return <PlaceholderModal icon={FolderPlus} {...props} />
}
