import "./company-time"
import { parseArgs } from "node:util"
import { PASSWORD } from "./routes/account"
import { startBackOffice } from "./server"

const { values } = parseArgs({
  options: {
    port: { type: "string", default: "4600" },
    clients: { type: "string", default: "200" },
    products: { type: "string", default: "28" },
    /** Also reachable from other devices in the network, such as a real phone. */
    lan: { type: "boolean" },
  },
})

startBackOffice({
  host: values.lan ? "0.0.0.0" : "127.0.0.1",
  port: Number(values.port),
  clients: Number(values.clients),
  products: Number(values.products),
}).then(
  ({ url }) => {
    console.log(`The stand-in back office answers at ${url}`)
    console.log(`Company "demo", user "rep", password "${PASSWORD}"; admin "admin@demo.example"`)
  },
  (error: Error) => {
    console.error(`The stand-in back office could not start: ${error.message}`)
    process.exitCode = 1
  },
)
