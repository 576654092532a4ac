import { Keyboard } from "react-native"

/**
 * A browser tells of any scrolling alike, also where a list gets shorter because of what is typed. The keyboard would close
 * after the first letter.
 */
export const endsTyping = { onTouchMove: () => Keyboard.dismiss() }
