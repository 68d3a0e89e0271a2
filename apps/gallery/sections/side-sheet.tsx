/*
 * Shows the sheet component in the gallery: an outlined button opens a panel whose heading,
 * description and item texts come from the gallery's current words, so they change with the
 * language. Two sample agents fill its body.
 */
import { ActorAvatar } from '@quorvel/ui/components/actor-avatar.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DialogTrigger } from '@quorvel/ui/components/dialog.tsx'
import { Item, ItemContent, ItemDescription, ItemMedia, ItemTitle } from '@quorvel/ui/components/item.tsx'
import { Sheet, SheetContent, SheetDescription, SheetHeader, SheetTitle } from '@quorvel/ui/components/sheet.tsx'
import { useWords } from '../settings.ts'

export function SideSheet() {
  const words = useWords()
  // No open state is passed or tracked here, so opening and closing is left to the components. The
  // trigger has to stay inside Sheet, because that is what it opens.
  return (
    <Sheet>
      <DialogTrigger render={<Button variant="outline">Sheet</Button>} />
      <SheetContent>
        <SheetHeader>
          <SheetTitle>{words.status}</SheetTitle>
          <SheetDescription>{words.autopilotText}</SheetDescription>
        </SheetHeader>
        <div className="flex flex-col gap-2 px-4">
          {['Atlas', 'Fern'].map((name) => (
            <Item key={name} variant="outline">
              <ItemMedia>
                <ActorAvatar isAgent name={name} initials="A" size="lg" />
              </ItemMedia>
              <ItemContent>
                <ItemTitle>{name}</ItemTitle>
                <ItemDescription>{words.working}</ItemDescription>
              </ItemContent>
            </Item>
          ))}
        </div>
      </SheetContent>
    </Sheet>
  )
}
