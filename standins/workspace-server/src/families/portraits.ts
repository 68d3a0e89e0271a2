import { gone } from '../engine/refusal.ts'
import { open } from '../engine/routes.ts'
import { people } from '../seed/demo/people.ts'
import { drawPortrait } from '../seed/demo/portrait.ts'

/** The profile pictures of the demonstration. They need no session, because browsers request images without one. */
export const portraitRoutes = [
  open('GET /portraits/:name', ({ params }) => {
    const person = Object.entries(people).find(([name]) => name === params['name'])?.[1]
    if (!person) return gone('picture')
    return new Response(drawPortrait(person), {
      headers: { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'max-age=86400' },
    })
  }),
]
