/** For a list below a search field: dragging it closes the keyboard, which leaves more room for it. */
export const endsTyping = { keyboardDismissMode: "on-drag" } as const
