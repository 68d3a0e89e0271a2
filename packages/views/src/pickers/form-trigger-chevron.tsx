import { ChevronDown } from 'lucide-react'

/** The arrow at the end of a picker's button in a form. It points up while the picker is open. */
export const FormTriggerChevron = () => (
  <ChevronDown
    size={16}
    className="ml-auto flex-none text-muted-foreground transition-transform in-data-popup-open:rotate-180 motion-reduce:transition-none"
  />
)
