/** Prints one line of the table that `npm run bench` makes. A figure past its goal is marked, and fails nothing: machines differ. */
export function figure(name: string, value: number, unit: string, atMost?: number): void {
  const shown = value.toFixed(value < 10 ? 2 : 0)
  const goal = atMost === undefined ? '' : `goal ${atMost} ${unit}`
  const mark = atMost !== undefined && value > atMost ? 'over' : ''
  console.log(`${name.padEnd(62)}${shown.padStart(7)} ${unit.padEnd(6)}${goal.padEnd(15)}${mark}`.trimEnd())
}
export const median = (values: number[]): number =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? NaN
