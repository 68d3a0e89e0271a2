/*
 * Draws the small stacks that stand before a chip's value: option icons, avatars or colored dots.
 * They are hidden from screen readers, since the text beside them describes the values.
 */
import type { ActorRef } from '@quorvel/core/types/actor.ts'
import type { ReactNode } from 'react'
import { ActorAvatar } from '../../../actors/actor-avatar.tsx'
import { ColorDot } from '../../../appearance/color-dot.tsx'

/**
 * Limits avatars and dots. `IconStack` draws all it gets, so its callers have to shorten the list.
 */
const MAX = 3

/** Overlapping icons. Each has an opaque background, so that the next one doesn't show through. */
export const IconStack = ({ icons }: { icons: readonly ReactNode[] }) => (
  <span aria-hidden className="flex flex-none items-center [&>:not(:first-child)]:-ml-1">
    {icons.map((icon, index) => (
      <span
        key={index}
        className="grid size-4 place-items-center rounded-full border border-border bg-background [&_svg]:size-3"
      >
        {icon}
      </span>
    ))}
  </span>
)

/**
 * The key joins type and ID, so IDs need to be unique only within a type. The ring in the
 * background color separates overlapping avatars.
 */
export const AvatarStack = ({ actors }: { actors: readonly ActorRef[] }) => (
  <span aria-hidden className="flex flex-none items-center [&>:not(:first-child)]:-ml-1">
    {actors.slice(0, MAX).map(({ type, id }) => (
      <ActorAvatar
        key={`${type}:${id}`}
        actorType={type}
        actorId={id}
        size="xs"
        profileLink={false}
        className="ring-1 ring-background"
      />
    ))}
  </span>
)

/**
 * Two options can have the same color, so the index is the key.
 */
export const DotStack = ({ colors }: { colors: readonly string[] }) =>
  colors.length > 0 && (
    <IconStack
      icons={colors.slice(0, MAX).map((color, index) => (
        <ColorDot key={index} color={color} />
      ))}
    />
  )
