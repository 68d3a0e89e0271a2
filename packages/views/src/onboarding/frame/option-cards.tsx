/*
 * Draws the answers of a question as selectable cards. The cards hold no state: selection and text
 * arrive as props, while clicks, typing and Enter leave through callbacks. The free-text card
 * renders the plain card until it is selected, so selecting it swaps a button for an input in the
 * same chip styling.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import { Check } from 'lucide-react'
import type { ComponentType } from 'react'

/**
 * Passed to the input as maxLength, which limits what the user types or pastes but does not
 * shorten a longer otherValue from the caller.
 */
const LONGEST_OTHER = 80

/**
 * Any component that takes these three props fits, so a card is not tied to one icon library.
 */
export type OptionIcon = ComponentType<{ size?: number | string; className?: string; 'aria-hidden'?: boolean }>

export interface IconOptionCardProps {
  icon: OptionIcon
  iconSize?: number | undefined
  label: string
  selected: boolean
  onSelect: () => void
  /**
   * Becomes the ARIA role of the card, so it has to match the container: radio inside a
   * radiogroup, checkbox inside a group.
   */
  mode?: 'radio' | 'checkbox'
}

/**
 * Shared by the button and the text field, so that the card keeps its height and border when one
 * replaces the other.
 */
const chip = (selected: boolean) =>
  cn(
    'inline-flex h-10 items-center gap-2 rounded-card border px-3.5 text-label whitespace-nowrap transition-colors',
    selected ? 'border-brand bg-brand-wash' : 'border-input bg-surface hover:bg-surface-hover',
  )

const mark = (selected: boolean) => cn('flex-none', selected ? 'text-brand' : 'text-muted-foreground')

export const IconOptionCard = ({
  icon: Icon,
  iconSize = 16,
  label,
  selected,
  onSelect,
  mode = 'radio',
}: IconOptionCardProps) => (
  <button type="button" role={mode} aria-checked={selected} className={chip(selected)} onClick={onSelect}>
    <span className="flex w-4 flex-none justify-center">
      <Icon size={iconSize} aria-hidden className={mark(selected)} />
    </span>
    {label}
    {selected && <Check size={14} aria-hidden className="text-brand" />}
  </button>
)

export interface IconOtherOptionCardProps extends IconOptionCardProps {
  /**
   * Owned by the caller. The field shows a typed character only after onOtherChange has led to a
   * new value here.
   */
  otherValue: string
  onOtherChange: (text: string) => void
  /** Called for Enter, unless the field is blank. */
  onConfirm: () => void
  placeholder: string
}

/** The "Other" answer. Once selected, a text field replaces its label. */
export function IconOtherOptionCard({
  otherValue,
  onOtherChange,
  onConfirm,
  placeholder,
  ...option
}: IconOtherOptionCardProps) {
  if (!option.selected) return <IconOptionCard {...option} />
  const { icon: Icon, label, mode = 'radio' } = option
  return (
    <span className={cn(chip(true), 'focus-within:border-ring')}>
      {/* Assistive technology ignores a field inside a radio, so the icon alone stands for the checked answer. */}
      <span role={mode} aria-checked aria-label={label} tabIndex={-1} className="flex flex-none">
        <Icon size={16} aria-hidden className={mark(true)} />
      </span>
      <input
        ref={focusOnMount}
        aria-label={placeholder}
        placeholder={placeholder}
        maxLength={LONGEST_OTHER}
        value={otherValue}
        className="w-44 bg-transparent outline-none placeholder:text-faint-foreground"
        onChange={({ target }) => onOtherChange(target.value)}
        onKeyDown={(event) => {
          // While an input method is composing, Enter accepts the suggested characters, as in
          // Japanese or Chinese, and must not confirm the answer.
          if (event.key !== 'Enter' || isImeComposing(event.nativeEvent)) return
          // Runs before the blank check, so Enter in an empty field does not submit a surrounding
          // form or reach key handlers further up either.
          event.preventDefault()
          event.stopPropagation()
          // Two spaces trim to nothing and are ignored. The trimming serves this check alone: the
          // caller's text keeps its spaces.
          if (otherValue.trim() !== '') onConfirm()
        }}
      />
      <Check size={14} aria-hidden className="text-brand" />
    </span>
  )
}

/** Decorative: the card around it has the role and the state. */
export const RadioMark = ({ selected }: { selected: boolean }) => (
  <span
    aria-hidden
    className={cn(
      'flex size-4 flex-none items-center justify-center rounded-full border-[1.5px]',
      selected ? 'border-foreground' : 'border-input',
    )}
  >
    {selected && <span className="size-[7px] rounded-full bg-foreground" />}
  </span>
)
