import "./company-time"
import { parseArgs } from "node:util"
import { PASSWORD } from "./routes/account"
import { startBackOffice } from "./server"

const { values } = parseArgs({
  options: {
    port: { type: "string", default: "4600" },
    host: { type: "string", default: "127.0.0.1" },
    clients: { type: "string", default: "200" },
    products: { type: "string", default: "28" },
  },
})

startBackOffice({
  host: values.host,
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
