/**
 * Hides a row's control until the row is hovered or its menu is open. Keyboard focus always reveals it, and devices
 * without hover always show it. The row needs `data-menu-row`, and `data-menu-open` while its menu is open.
 */
export const revealInRow =
  // With `*` in place of the last `&`, hovering a row would recalculate the styles of all its descendants.
  '[@media(hover:hover)]:[&:not(:focus-visible,[data-popup-open],[aria-checked=true],[aria-checked=mixed],[data-menu-row]:is(:hover,[data-menu-open])_&)]:opacity-0'
