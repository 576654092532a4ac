import { Platform } from "react-native"

/** The keyboard for any number, also below zero. An iPhone's "numeric" has no minus. */
export const anyNumber = Platform.OS === "ios" ? "numbers-and-punctuation" : "numeric"
