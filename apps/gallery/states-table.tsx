/*
 * Draws controls in their various states as a grid, for comparison. StatesTable takes the column
 * headings and the cells of each row, and `held` supplies the data attributes that mark a control
 * as being in a state.
 */
import type { ReactNode } from 'react'

/**
 * Cells belong to states by position: the second cell of a row stands under `states[1]`. Keep the
 * rows as long as `states`, and the states distinct, since they are also the React keys.
 */
interface StatesTableProps {
  states: string[]
  rows: Record<string, ReactNode[]>
}

/** Props that make a control look hovered, focused or pressed. */
export const held = {
  hover: { 'data-held': 'hover' },
  focus: { 'data-held': 'focus' },
  active: { 'data-held': 'active' },
}

/** A table with a row for each control and a column for each state. */
export function StatesTable({ states, rows }: StatesTableProps) {
  return (
    <table className="border-spacing-0">
      <thead>
        <tr className="text-left text-caption text-faint-foreground">
          <td className="w-24" />
          {states.map((state) => (
            <th key={state} scope="col" className="pr-7 pb-1 font-normal">
              {state}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {Object.entries(rows).map(([name, cells]) => (
          <tr key={name}>
            <th scope="row" className="pt-4 pr-6 text-left align-top text-caption font-normal text-faint-foreground">
              {name}
            </th>
            {cells.map((cell, column) => (
              <td key={states[column]} className="py-2 pr-7 align-top">
                <div className="flex min-h-8 items-center">{cell}</div>
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  )
}
