export const composerBox =
  'relative flex flex-col gap-2.5 rounded-card bg-surface pt-3 pr-3 pb-2 pl-3.5 inset-ring inset-ring-input focus-within:outline-2 focus-within:-outline-offset-1 focus-within:outline-ring'
