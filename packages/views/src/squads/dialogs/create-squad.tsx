import { Users } from 'lucide-react'
import type { ModalProps } from '../../modals/modal-props.ts'
import { PlaceholderModal } from '../../modals/placeholder-modal.tsx'

// placeholder: a new squad
export default function CreateSquadModal(props: ModalProps) {
  return <PlaceholderModal icon={Users} {...props} />
}
