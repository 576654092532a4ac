import { createServer } from "node:net"

/** The port itself or, if it is in use, the next free one. */
export const freePort = (port) =>
  new Promise((found, failed) => {
    const probe = createServer()
    probe.once("error", ({ code }) =>
      code === "EADDRINUSE" ? found(freePort(port + 1)) : failed(new Error(`Port ${port}: ${code}`)),
    )
    probe.listen(port, () => probe.close(() => found(port)))
  })
