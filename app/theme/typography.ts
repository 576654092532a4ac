/** The styles of the application's font. `thin` is the semi-bold one. */
export const typography = {
  primary: "Cairo-Regular",
  light: "Cairo-Light",
  bold: "Cairo-Bold",
  thin: "Cairo-SemiBold",
} as const

/** The font files by style, loaded when the application starts. */
export const typefaces = {
  [typography.primary]: require("@expo-google-fonts/cairo/400Regular/Cairo_400Regular.ttf"),
  [typography.light]: require("@expo-google-fonts/cairo/300Light/Cairo_300Light.ttf"),
  [typography.bold]: require("@expo-google-fonts/cairo/700Bold/Cairo_700Bold.ttf"),
  [typography.thin]: require("@expo-google-fonts/cairo/600SemiBold/Cairo_600SemiBold.ttf"),
}
