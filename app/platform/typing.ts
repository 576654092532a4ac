/** For a list below a search field: whoever drags it has done with typing, and sees more of it. */
export const endsTyping = { keyboardDismissMode: "on-drag" } as const
