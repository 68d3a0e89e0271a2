import { expect, it } from 'vitest'
import { iconStar, iconStarTransform, starArmPath, starPath, WORDMARK } from './quorvel-brand.ts'

it('draws the star to the letter', () => {
  expect(starArmPath(16)).toBe('M50 42H99.356A50 50 0 0 1 99.356 58H50Z')
  expect(starArmPath(10, 15)).toBe('M65 45H99.749A50 50 0 0 1 99.749 55H65Z')
  const star = starPath()
  expect(star).toMatch(/^M44\.5 50L44\.5 0\.303A50 50 0 0 1 55\.5 0\.303L55\.5 50ZM46\.111 46\.111L81\.252 10\.97A/)
  expect(star.match(/Z/g)).toHaveLength(8)
  expect(star).not.toContain('-0 ')
})

it.each([
  { size: undefined, shape: undefined, star: { scale: 0.7, stroke: 16 } },
  { size: 24, shape: 'square', star: { scale: 0.7, stroke: 16 } },
  { size: 25, shape: 'square', star: { scale: 0.6, stroke: 10 } },
  { size: 24, shape: 'circle', star: { scale: 0.64, stroke: 16 } },
  { size: 25, shape: 'circle', star: { scale: 0.56, stroke: 10 } },
] as const)('fits the star to $size px, $shape', ({ size, shape, star }) => expect(iconStar(size, shape)).toEqual(star))

it('centres a scaled star', () => {
  expect(iconStarTransform(0.56)).toBe('translate(22 22) scale(0.56)')
  expect(iconStarTransform(0.7)).toBe('translate(15 15) scale(0.7)')
})

it('writes the word with one star, inside its view box', () => {
  const [left, top, width, height] = WORDMARK.viewBox.split(' ').map(Number)
  expect([left, top, height]).toEqual([0, -39.5, 115.5])
  expect(width).toBeGreaterThan(300)
  expect(WORDMARK.letters.filter((letter) => letter.star)).toHaveLength(1)
})
