export { ClientCashPaymentScreen, ClientChequePaymentScreen } from "./payment-screen"
