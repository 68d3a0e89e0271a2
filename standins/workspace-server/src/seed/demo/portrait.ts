/*
 * Builds an avatar as a 40 by 40 SVG string from four colours and a hair cut.
 */
import type { Portrait } from './people.ts'

const behind = {
  long: (hair: string) => `<path d="M10 31V17a10 10 0 0 1 20 0v14z" fill="${hair}"/>`,
  half: (hair: string) => `<path d="M11 25V16a9 9 0 0 1 18 0v9z" fill="${hair}"/>`,
  short: () => '',
}
const parted = 'M12.8 18c-.4-7 3.2-10 7.2-10s7.7 3 7.2 10c-2-1.600-4-3.600-5.200-6-2 3-5.600 4.800-9.200 6z'
const cropped =
  'M12.8 18c-.6-7 3-10 7.4-10s8 3 7 10c-1-3-2.500-5-5-5.400-3 .6-6.400-.4-7.400 1.600-.8 1-1.600 2.400-2 3.800z'

/**
 * Later shapes cover earlier ones, so the order matters: ground, back hair, clothes, neck, face,
 * front hair. The cut 'short' has no back hair and alone takes the cropped front.
 */
export const drawPortrait = ({ ground, hair, skin, clothes, cut }: Portrait): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 40 40"><rect width="40" height="40" fill="${ground}"/>${behind[cut](hair)}<path d="M6 42c0-9 6-12 14-12s14 3 14 12z" fill="${clothes}"/><path d="M16.5 24h7v7a3.5 3.5 0 0 1-7 0z" fill="${skin}"/><ellipse cx="20" cy="18.5" rx="6.6" ry="7.800" fill="${skin}"/><path d="${cut === 'short' ? cropped : parted}" fill="${hair}"/></svg>`
