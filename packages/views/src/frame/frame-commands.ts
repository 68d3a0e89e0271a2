// placeholder: the command palette
export function openCommandPalette(): void {}
