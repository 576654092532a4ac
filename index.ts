import "./app/platform/boot"
import { registerRootComponent } from "expo"
import { preventAutoHideAsync } from "expo-splash-screen"
import { LogBox } from "react-native"
import { App } from "./app/app"

LogBox.ignoreAllLogs()
// The application hides it when there is something to see.
preventAutoHideAsync().catch(() => {})

registerRootComponent(App)
