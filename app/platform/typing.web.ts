import { Keyboard } from "react-native"

/**
 * Not `keyboardDismissMode`: in a browser it reacts to any scrolling, also when a list gets shorter because
 * of what is typed. The keyboard would close after the first letter.
 */
export const endsTyping = { onTouchMove: () => Keyboard.dismiss() }
