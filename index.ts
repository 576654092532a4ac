import "./app/platform/boot"
import { registerRootComponent } from "expo"
import { App } from "./app/app"

registerRootComponent(App)
