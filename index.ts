import "./app/platform/boot"
import { registerRootComponent } from "expo"
import { preventAutoHideAsync } from "expo-splash-screen"
import { AppRegistry, LogBox } from "react-native"
import { App } from "./app/app"
import { crashReporter } from "./app/platform/crash-reporter"
import { development } from "./app/platform/development"

LogBox.ignoreAllLogs()
// Some packages log times and counts of their own, which aren't needed, and on a phone each line costs time.
for (const name of ["time", "timeLog", "timeEnd", "count", "countReset"] as const) console[name] = () => {}

if (development.isOn) crashReporter.showInConsole()

// The application hides the splash screen when there is something to see.
preventAutoHideAsync().catch(() => {})

AppRegistry.registerComponent("orvanta", () => App)
// Expo's native projects and its page look for the name "main".
registerRootComponent(App)
