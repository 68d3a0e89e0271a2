import type { ReactNode } from 'react'

interface StatesTableProps {
  states: string[]
  rows: Record<string, ReactNode[]>
}

/** One row a control, one column a state. */
export function StatesTable({ states, rows }: StatesTableProps) {
  return (
    <table className="border-spacing-0">
      <thead>
        <tr className="text-left text-caption text-faint-foreground">
          <td className="w-24" />
          {states.map((state) => (
            <th key={state} scope="col" className="pr-8 pb-2 font-normal">
              {state}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {Object.entries(rows).map(([name, cells]) => (
          <tr key={name}>
            <th scope="row" className="pr-6 text-left text-caption font-normal text-faint-foreground">
              {name}
            </th>
            {cells.map((cell, column) => (
              <td key={states[column]} className="h-12 pr-8 align-middle">
                {cell}
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  )
}
