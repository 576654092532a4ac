import { Platform } from "react-native"

/** The keyboard for any number, also one below zero, such as a freezer's temperature: an iPhone's "numeric" has no minus. */
export const anyNumber = Platform.OS === "ios" ? "numbers-and-punctuation" : "numeric"
