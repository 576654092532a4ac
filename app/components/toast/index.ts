export { ToastHost, toastConfig } from "./toast"
