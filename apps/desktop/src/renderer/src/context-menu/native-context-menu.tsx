// placeholder: the menu of a right-click that no screen claimed, with spelling, clipboard and the object's own actions
export const NativeContextMenu = () => null
