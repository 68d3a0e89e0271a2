// placeholder: the keys that work on every page, and the sheet that lists them
export const GlobalShortcuts = () => null

// placeholder: work that waits for an offline machine, and the way to ask an agent
export const AppBottomBar = () => <footer data-qv="bottom-bar" className="hidden h-8 flex-none md:block" />
