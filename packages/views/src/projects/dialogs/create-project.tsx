import { FolderKanban } from 'lucide-react'
import type { ModalProps } from '../../modals/modal-props.ts'
import { PlaceholderModal } from '../../modals/placeholder-modal.tsx'

// placeholder: a new project with its resources
export default function CreateProjectModal(props: ModalProps) {
  return <PlaceholderModal icon={FolderKanban} {...props} />
}
