const digits = '0123456789+-n'
const [raised, lowered] = ['⁰¹²³⁴⁵⁶⁷⁸⁹⁺⁻ⁿ', '₀₁₂₃₄₅₆₇₈₉₊₋ₙ']

/** Selects raised and lowered text. */
export const shiftedText = 'sup, sub, [style*="vertical-align:super"], [style*="vertical-align: super"]'

/** Replaces raised and lowered digits by characters that look like them. Otherwise, "10⁶" would become "106". */
export function raiseDigits(copied: HTMLElement): void {
  for (const element of copied.querySelectorAll(shiftedText)) {
    const text = element.textContent.trim().replace(/[−–]/g, '-')
    const characters = element.tagName === 'SUB' ? lowered : raised
    if (/^[-+]?\d+$|^n$/.test(text))
      element.textContent = text.replace(/./g, (digit) => characters[digits.indexOf(digit)]!)
  }
}
