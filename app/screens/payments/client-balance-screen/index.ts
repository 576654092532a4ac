export { ClientBalanceScreen } from "./client-balance-screen"
