import { fieldFocusWithin } from '@quorvel/ui/lib/field-styles.ts'

export const composerBox = `relative flex flex-col gap-2.5 rounded-card bg-surface pt-3 pr-3 pb-2 pl-3.5 inset-ring inset-ring-input ${fieldFocusWithin}`
