/*
 * Draws text inputs, selects, text areas, input groups, time inputs and one-time code inputs in
 * their states, in two tables. Select and code have draw functions, because their state props must
 * reach different parts of a compound control. The simple inputs share one set of props instead.
 * All time inputs read and write a single value, while the other fields keep their own through
 * defaults.
 */
import { FieldError } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import {
  InputGroup,
  InputGroupAddon,
  InputGroupButton,
  InputGroupInput,
  InputGroupText,
  InputGroupTimeInput,
} from '@quorvel/ui/components/input-group.tsx'
import { InputOTP, InputOTPGroup, InputOTPSlot } from '@quorvel/ui/components/input-otp.tsx'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '@quorvel/ui/components/select.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { Textarea } from '@quorvel/ui/components/textarea.tsx'
import { TimeInput } from '@quorvel/ui/components/time-input.tsx'
import { Search, X } from 'lucide-react'
import { useState } from 'react'
import { held, StatesTable } from '../states-table.tsx'
import { useWords } from '../settings.ts'

/**
 * Shared by the fields so that the columns line up. It widens from the xl breakpoint.
 */
const width = 'w-34 xl:w-44'

export function Fields() {
  const words = useWords()
  // Holds the time for three time inputs and the one in the input group. Changing any of them
  // updates the others, including the disabled one, which can't be edited itself.
  const [time, setTime] = useState('08:30')
  // Feeds both the select root and the drawn options, so the two lists can't drift apart. The
  // default 'weekly' has to be one of these values.
  const items = [
    { value: 'daily', label: words.daily },
    { value: 'weekly', label: words.weekly },
  ]
  // The first argument goes to the trigger, where hover, focus, invalid and busy are shown. The
  // second goes to the root, which owns the value and the disabled state. It is spread after
  // defaultValue, so { defaultValue: null } removes the 'weekly' choice and leaves the placeholder
  // to show.
  const select = (props: object, root: object = {}) => (
    <Select items={items} defaultValue="weekly" {...root}>
      <SelectTrigger aria-label={words.choose} className={width} {...props}>
        <SelectValue placeholder={words.choose} />
      </SelectTrigger>
      <SelectContent>
        {items.map(({ value, label }) => (
          <SelectItem key={value} value={value}>
            {label}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  )
  // Takes aria-invalid out of the props and sets it on the slot group, while the rest, such as
  // disabled or defaultValue, goes to the input. The id links the hidden label to its input, so
  // each call needs a different one. The length of 4 must agree with the four slot indexes: '1304'
  // fills slots 0 to 3.
  const code = (
    id: string,
    { 'aria-invalid': invalid, ...props }: { 'aria-invalid'?: boolean; [name: string]: unknown },
  ) => (
    <>
      <label htmlFor={id} className="sr-only">
        {words.choose}
      </label>
      <InputOTP id={id} length={4} {...props}>
        <InputOTPGroup aria-invalid={invalid}>
          {[0, 1, 2, 3].map((index) => (
            <InputOTPSlot key={index} index={index} />
          ))}
        </InputOTPGroup>
      </InputOTP>
    </>
  )
  // Gives the fields an accessible name, since they have no visible label. It is spread first, so
  // props written after it win.
  const field = { 'aria-label': words.projectName, className: width }
  // The invalid input points to its error text through aria-describedby, so 'name-taken' must stay
  // the same on both and appear once on the page. Rows may be shorter than the headings: the text
  // area has no Loading cell, and the group row ends after Filled. The null in the time row holds
  // the place under Invalid so that the disabled input lands under Disabled.
  return (
    <div className="flex min-w-min flex-col items-start gap-6">
      <StatesTable
        states={['Rest', 'Hover', 'Focus', 'Invalid', 'Disabled', 'Loading']}
        rows={{
          input: [
            <Input key="rest" {...field} placeholder={words.projectName} />,
            <Input key="hover" {...field} {...held.hover} defaultValue="Dispatch" />,
            <Input key="focus" {...field} {...held.focus} defaultValue="Dispatch" />,
            <div key="invalid" className="flex flex-col gap-1">
              <Input {...field} defaultValue="Dispatch" aria-invalid aria-describedby="name-taken" />
              <FieldError id="name-taken" className={width}>
                {words.nameTaken}
              </FieldError>
            </div>,
            <Input key="disabled" {...field} placeholder={words.projectName} disabled />,
            <InputGroup key="loading" className={width}>
              <InputGroupInput aria-label={words.projectName} defaultValue="Dispatch" />
              <InputGroupAddon align="inline-end">
                <Spinner />
              </InputGroupAddon>
            </InputGroup>,
          ],
          select: [
            select({}, { defaultValue: null }),
            select(held.hover),
            select(held.focus),
            select({ 'aria-invalid': true }, { defaultValue: null }),
            select({}, { disabled: true }),
            select({ 'aria-busy': true }),
          ],
          textarea: [
            <Textarea key="rest" {...field} placeholder={words.shouldKnow} />,
            <Textarea key="hover" {...field} {...held.hover} defaultValue={words.sameMoment} />,
            <Textarea key="focus" {...field} {...held.focus} defaultValue={words.sameMoment} />,
            <Textarea key="invalid" {...field} aria-invalid defaultValue={words.sameMoment} />,
            <Textarea key="disabled" {...field} disabled defaultValue={words.sameMoment} />,
          ],
        }}
      />
      <StatesTable
        states={['Rest', 'Filled', 'Invalid', 'Disabled']}
        rows={{
          group: [
            <InputGroup key="search" className={width}>
              <InputGroupAddon>
                <Search />
              </InputGroupAddon>
              <InputGroupInput aria-label={words.filter} placeholder={words.filter} />
              <InputGroupAddon align="inline-end">
                <InputGroupButton size="icon-xs" aria-label={words.clear}>
                  <X />
                </InputGroupButton>
              </InputGroupAddon>
            </InputGroup>,
            <InputGroup key="time" className={width}>
              <InputGroupAddon>
                <InputGroupText>{words.start}</InputGroupText>
              </InputGroupAddon>
              <InputGroupTimeInput value={time} onChange={setTime} showIcon={false} />
            </InputGroup>,
          ],
          time: [
            <TimeInput key="time" value={time} onChange={setTime} />,
            <TimeInput key="hour" value={time} onChange={setTime} hourOnly showIcon={false} />,
            null,
            <TimeInput key="disabled" value={time} onChange={setTime} disabled />,
          ],
          code: [
            code('code-rest', {}),
            code('code-filled', { defaultValue: '1304' }),
            code('code-invalid', { 'aria-invalid': true, defaultValue: '1304' }),
            code('code-disabled', { disabled: true }),
          ],
        }}
      />
    </div>
  )
}
