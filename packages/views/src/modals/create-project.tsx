import { FolderKanban } from 'lucide-react'
import type { ModalProps } from './modal-props.ts'
import { PlaceholderModal } from './placeholder-modal.tsx'

// placeholder: a new project with its resources
export default function CreateProjectModal(props: ModalProps) {
  return <PlaceholderModal icon={FolderKanban} {...props} />
}
