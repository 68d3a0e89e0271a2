/**
 * Hides a row's control until the row is pointed at or its menu is open, and never from the keyboard. The row carries
 * `data-menu-row`, and `data-menu-open` while its menu is. Without a pointer that hovers, all of them show.
 */
export const revealInRow =
  // With `*` in place of the last `&`, all that a row holds would be styled anew whenever the pointer enters it.
  '[@media(hover:hover)]:[&:not(:focus-visible,[data-popup-open],[aria-checked=true],[aria-checked=mixed],[data-menu-row]:is(:hover,[data-menu-open])_&)]:opacity-0'
